/*
 * Fits the generic measurements that make sources, solve for propagators and smear sinks to
 * staggered quarks, and registers each under its own name. The source and sink classes add only a
 * name and an XML group to their templates. The propagator class also checks the source's headers
 * and supplies the solve with a staggered action. Each registration function keeps its own static
 * flag and lists what its measurement depends on.
 */
#include "meas/inline/hadron_s/inline_quarks_s.h"

#include "actions/ferm/fermacts/fermacts_aggregate_s.h"
#include "meas/inline/hadron/apply_fermstate.h"
#include "meas/inline/hadron/make_source.h"
#include "meas/inline/hadron/propagator.h"
#include "meas/inline/hadron/sink_smear.h"
#include "meas/sinks/sink_smearing_aggregate.h"
#include "meas/sources/source_const_aggregate.h"
#include "stagtype_fermact.h"

namespace Kestrel {
namespace {
using Quark = LatticeStaggeredPropagator;
constexpr const char* readError = "Params: Caught Exception reading XML: ";

struct InlineStaggeredMakeSource : MakeSource<Quark>
{
  static constexpr MeasurementKind kind{
      .name = "MAKE_SOURCE_STAG", .group = "make_source_stag", .readError = readError};
  using MakeSource::MakeSource;
};

struct InlineStaggeredPropagator : SolveForSource<Quark>
{
  static constexpr MeasurementKind kind{.name = "PROPAGATOR_STAG", .group = "propagator_stag", .readError = readError};
  using SolveForSource::SolveForSource;

  // The headers are read only so that a source with a broken one is refused before the solve.
  void makeRecord(XMLBufferWriter& record, XMLReader& source_record, bool sequential) override
  {
    // A sequential source has no header of its own kind here, so that of its first forward
    // propagator is used; XPath counts elements from 1. The source header is then read from
    // "/SequentialSource/ForwardProps/elem[1]/PropSource", otherwise from
    // "/MakeSource/PropSource".
    const std::string root = sequential ? "/SequentialSource/ForwardProps/elem[1]" : "/MakeSource";
    if (sequential) {
      SeqSource_t seq_source;
      KestrelProp_t forward_prop;
      read(source_record, "/SequentialSource/SeqSource", seq_source);
      read(source_record, root + "/ForwardProp", forward_prop);
    }
    PropSourceConst_t prop_source;
    read(source_record, root + "/PropSource", prop_source);
    // The values read above are dropped; the base class writes the record from the same XML.
    SolveForSource::makeRecord(record, source_record, sequential);
  }

  // Makes the action that the input's XML group names, binds it to the gauge field in a state, and
  // solves for all of the source. Returns the iteration count that quarkProp leaves in ncg_had.
  int solve(Quark& solution, XMLWriter& xml_out, const Quark& source, const GaugeField& u) override
  {
    const KestrelProp_t& p = params.param;
    const Handle<StaggeredTypeFermAct> S_f(createFromGroup<StaggeredTypeFermActFactory>(p.fermact));
    const StaggeredTypeFermAct::State state(S_f->createState(u));
    int ncg_had = 0;
    // Only the solve is timed, not the making of the action and its state.
    timed([&] { S_f->quarkProp(solution, xml_out, source, state, p.invParam, p.quarkSpinType, ncg_had); });
    return ncg_had;
  }
};

struct InlineStaggeredSinkSmear : SmearSink<Quark>
{
  static constexpr MeasurementKind kind{
      .name = "SINK_SMEAR_STAG", .group = "sink_smear_stag", .readError = readError, .ownFile = false};
  using SmearSink::SmearSink;
};

using InlineStaggeredFermState = ApplyFermState<LatticeStaggeredFermion>;
} // namespace

const std::string InlineStaggeredMakeSourceEnv::name = InlineStaggeredMakeSource::kind.name;
bool InlineStaggeredMakeSourceEnv::registerAll()
{
  static bool registered = false;
  // The source constructions are registered along with the measurement, so a caller need not do
  // it.
  return registerOnce(registered,
                      {QuarkSourceConstructionEnv::registerAll, registerMeasurement<InlineStaggeredMakeSource>});
}

const std::string InlineStaggeredPropagatorEnv::name = InlineStaggeredPropagator::kind.name;
bool InlineStaggeredPropagatorEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered,
                      {StaggeredTypeFermActsEnv::registerAll, registerMeasurement<InlineStaggeredPropagator>});
}

const std::string InlineStaggeredSinkSmearEnv::name = InlineStaggeredSinkSmear::kind.name;
bool InlineStaggeredSinkSmearEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {QuarkSinkSmearingEnv::registerAll, registerMeasurement<InlineStaggeredSinkSmear>});
}

const std::string InlineStaggeredFermStateEnv::name = InlineStaggeredFermState::kind.name;
bool InlineStaggeredFermStateEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineStaggeredFermState>});
}
} // namespace Kestrel
