/*
 * Solves one source for a list of masses with a single call to an overlap action, and stores each
 * solution as a propagator of its own. The masses are checked while the input is read. Then func
 * fetches the gauge field and the source, solve fills an array of propagators, and store moves
 * them out one by one once their slice norms are written. The place in MultiMasses ties the steps
 * together: it picks the mass, the solution, the number in the output and the id of the stored
 * object.
 */
#include "meas/inline/hadron/inline_multi_propagator_w.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "actions/ferm/qprop/quarkprop4_multi_w.h"
#include "io/eigen_io.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/hadron/propagator.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/hadron/stored_quark.h"

namespace Kestrel {
namespace {
struct InlineMultiPropagatorParams : InlineParams
{
  KestrelMultiProp_t param;
  std::string stateInfo;
  PropagatorParams<LatticePropagator>::NamedObject_t named_obj; // prop_id is the stem of the ids
};

void read(XMLReader& xml, const std::string& path, InlineMultiPropagatorParams& params)
{
  XMLReader entry(xml, path);
  read(entry, "Param", params.param);
  // Stands in the reader, so that a list it refuses comes up before func has fetched a field or
  // started a solve.
  requireShiftableMasses(params.param.MultiMasses);
  params.stateInfo = readStateInfo(entry, "Param/StateInfo");
  read(entry, "NamedObject", params.named_obj);
}

void write(XMLWriter& xml, const std::string& path, const InlineMultiPropagatorParams& params)
{
  push(xml, path);
  write(xml, "Param", params.param);
  // Goes in after the "Param" group has been written, so the echo has this text beside "Param",
  // while the input has it inside.
  xml << params.stateInfo;
  write(xml, "NamedObject", params.named_obj);
  pop(xml);
}

// The group of an action that has been made from it, and so has one "Mass", with another mass to six digits.
GroupXML_t withMass(const GroupXML_t& fermact, const Real& mass)
{
  std::istringstream text(fermact.xml);
  XMLReader xml(text);
  std::ostringstream number;
  // A stream prints six significant digits unless told otherwise: 0.01234567 becomes 0.0123457.
  // This rounding touches the record alone, as the solve takes its masses from MultiMasses in
  // full.
  number << toDouble(mass);
  // The edit is for the primary node, but the return below stays outside the condition because
  // each node needs the group.
  if (Layout::primaryNode()) xml.setPrimitiveString("/FermionAction/Mass", number.str());
  return {elementText(xml, "/FermionAction"), fermact.id, fermact.path};
}

class InlineMultiPropagator : public InlineMeasurement<InlineMultiPropagatorParams>
{
public:
  static constexpr MeasurementKind kind{.name = "MULTI_PROPAGATOR",
                                        .group = "multi_propagator",
                                        .readError = "InlineMultiPropagatorParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.named_obj.gauge_id, gauge_xml);

    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << ": multimass propagator calculation" << std::endl;
    write(xml_out, "Input", params);
    write(xml_out, "Config_info", gauge_xml);
    writeOutputVersion(xml_out, 1);
    MesPlq(xml_out, "Observables", u);

    StoredQuark source = guard(": error message: ", [&] { return StoredQuark(params.named_obj.source_id); });
    guard(": error message: ", [&] { describeSource(xml_out, source); });
    proginfo(xml_out);
    writeSource(xml_out, params.named_obj.source_id, localNorm2(source.data));

    multi1d<LatticePropagator> propagators;
    const int ncg_had = solve(propagators, xml_out, source.data, u);
    writeIterations(xml_out, ncg_had);
    // The norms have to be written before the next loop, which moves the propagators out of the
    // array. With three masses both loops run over 0, 1 and 2, and MultiMasses[i] belongs to
    // propagators[i].
    for (int i = 0; i < propagators.size(); ++i) {
      push(xml_out, "Prop_correlator");
      write(xml_out, "Number", i);
      write(xml_out, "Mass", params.param.MultiMasses[i]);
      write(xml_out, "prop_corr", sliceNorms(propagators[i], tDir()));
      pop(xml_out);
    }
    // After its turn an entry has been moved from and must not be read again.
    for (int i = 0; i < propagators.size(); ++i)
      guard(": error extracting prop_header: ", [&] { store(i, std::move(propagators[i]), source.record_xml); });
    pop(xml_out);
  }

  static void describeSource(XMLWriter& xml_out, StoredQuark& source)
  {
    const bool sequential = isSequentialSource(source.record_xml);
    if (!sequential) source.header<PropSourceConst_t>("/MakeSource/PropSource"); // which has to be readable
    // Comes before the abort, so that the documents of a refused sequential source have been
    // handed to the output by then.
    source.writeDocuments(xml_out, "Source_file_info", "Source_record_info");
    // A sequential source is itself built from a propagator of one mass, so a single one cannot
    // serve a whole list of masses.
    if (sequential)
      abortRun("Sequential propagator not supportd under multi-mass \nsince source is not mass independent ");
  }

  // Returns the number of iterations.
  int solve(multi1d<LatticePropagator>& propagators, XMLWriter& xml_out, const LatticePropagator& source,
            const GaugeField& u) const
  {
    const KestrelMultiProp_t& p = params.param;
    WrenIO::cout << "FermAct = " << p.fermact.id << "\nState info is " << params.stateInfo << std::endl;
    int ncg_had = 0;
    try {
      WrenIO::cout << "Try the various factories" << std::endl;
      // The handle owns the action and S_f is a second view of the same object, so the handle has
      // to stay alive as long as S_f is used.
      const Handle<FermionAction<LatticeFermion>> action(createFromGroup<FermionActionFactory>(p.fermact));
      // The factory returns the general type, and the cast gives null for an action that is not
      // derived from OverlapFermActBase. The run then ends before a state is made.
      const auto* S_f = dynamic_cast<const OverlapFermActBase*>(&*action);
      if (!S_f) abortRun("Fermion action created cannot be used for multi mass qprop");
      const auto state = createState(*S_f, u, params.stateInfo);
      WrenIO::cout << "Suitable factory found: compute the quark prop" << std::endl;
      S_f->multiQuarkProp(propagators, xml_out, source, state, p.MultiMasses, p.invParam, 1, ncg_had);
    } catch (const std::string& e) {
      // Exceptions of other types than std::string are not caught here and pass on to the caller.
      WrenIO::cout << "4D: " << e << std::endl;
      fail(": " + e);
    }
    return ncg_had;
  }

  // Builds a record as if this mass had been solved alone: solver settings of the run, the action
  // with its mass replaced, and the "/MakeSource" document of the source next to them. Header
  // fields that are not set here, such as obsvP, keep what KestrelProp_t gives them.
  void store(int i, LatticePropagator propagator, XMLReader& source_record) const
  {
    KestrelProp_t header;
    header.quarkSpinType = params.param.quarkSpinType;
    header.fermact = withMass(params.param.fermact, params.param.MultiMasses[i]);
    header.invParam = params.param.invParam;
    WrenIO::cout << "Modified fermact is: " << header.fermact.xml << std::endl;

    XMLBufferWriter record_xml;
    push(record_xml, "Propagator");
    write(record_xml, "ForwardProp", header);
    XMLReader made(source_record, "/MakeSource");
    record_xml << made;
    pop(record_xml);

    // The number is the place in MultiMasses and not the mass, so reordering the input list
    // changes which mass an id holds.
    const std::string id = numberedName(params.named_obj.prop_id, i);
    WrenIO::cout << "Attempting to save " << id << std::endl;
    storeObject(id, std::move(propagator), "propagator", record_xml);
  }
};
} // namespace

const std::string InlineMultiPropagatorEnv::name = InlineMultiPropagator::kind.name;
bool InlineMultiPropagatorEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {WilsonTypeFermActsEnv::registerAll, registerMeasurement<InlineMultiPropagator>});
}
} // namespace Kestrel
