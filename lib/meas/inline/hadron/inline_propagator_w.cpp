/*
 * Solves a fermion action for a propagator source, ordinary or sequential, and writes the record
 * that goes with the solution. The base class calls both overrides, and makeRecord has to run
 * before solve: it takes the slice and direction of the source from the source's record and leaves
 * them in two members, which solve hands to quarkProp.
 */
#include "meas/inline/hadron/inline_propagator_w.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "fermact.h"
#include "meas/inline/hadron/propagator.h"

namespace Kestrel {
namespace {
class InlinePropagator : public SolveForSource<LatticePropagator>
{
public:
  static constexpr MeasurementKind kind{.name = "PROPAGATOR",
                                        .group = "propagator",
                                        .readError = "InlinePropagatorParams: Caught Exception reading XML: "};
  using SolveForSource::SolveForSource;

private:
  void makeRecord(XMLBufferWriter& record, XMLReader& source_record, bool sequential) override
  {
    if (sequential) {
      SequentialSource_t made;
      read(source_record, "/SequentialSource", made);
      // A sequential source lies on the sink slice of the propagators it was made from, so a
      // t_sink of 20 gives a t_source of 20.
      t_source = made.seq_source.t_sink;
      j_decay = made.seq_source.j_decay;
      write(record, "SequentialProp",
            SequentialProp_t{params.param, made.seq_source_sink_smear, made.seq_source, made.forward_props,
                             made.config_info});
    } else {
      MakeSourceProp_t made;
      read(source_record, "/MakeSource", made);
      t_source = made.prop_source.t_source;
      j_decay = made.prop_source.j_decay;
      write(record, "Propagator", Propagator_t{params.param, made.prop_source, made.config_info});
    }
  }

  int solve(LatticePropagator& solution, XMLWriter& xml_out, const LatticePropagator& source,
            const GaugeField& u) override
  {
    const KestrelProp_t& p = params.param;
    const Handle<FermionAction<LatticeFermion>> S_f(createFromGroup<FermionActionFactory>(p.fermact));
    const auto state = createState(*S_f, u, params.stateInfo);
    int ncg_had = 0;
    // Whatever quarkProp sets up from invParam counts in this time, while making the action and
    // the state does not.
    timed([&] {
      S_f->quarkProp(solution, xml_out, source, t_source, j_decay, state, p.invParam, p.quarkSpinType, p.obsvP,
                     ncg_had);
    });
    return ncg_had;
  }

  // Both are 0 until makeRecord has run, and a solve before that would pass slice 0 and direction
  // 0 without an error.
  int t_source = 0, j_decay = 0; // where the source lies, as its record says
};
} // namespace

const std::string InlinePropagatorEnv::name = InlinePropagator::kind.name;
bool InlinePropagatorEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {WilsonTypeFermActsEnv::registerAll, registerMeasurement<InlinePropagator>});
}
} // namespace Kestrel
