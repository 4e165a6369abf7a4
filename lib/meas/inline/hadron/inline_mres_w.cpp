/*
 * Measures how far a stored propagator S feels the chiral symmetry breaking of its fermion action,
 * as needed for the residual mass. func() takes S and its record from the store, settles which
 * action and state to use, and lets applyDelta() compute Delta S. writeCorrelator() then writes
 * three sums per time slice, counted from the source. The ratio that gives the mass is not formed
 * here.
 */
#include "meas/inline/hadron/inline_mres_w.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "actions/ferm/fermacts/overlap_fermact_base_w.h"
#include "fermact5d.h"
#include "io/decay_axis.h"
#include "io/qprop_io.h"
#include "io/state_info_io.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/hadron/stored_quark.h"
#include "meas/inline/inline_measurement.h"
#include "util/ferm/transf.h"

namespace Kestrel {
namespace {
struct InlineMresParams : InlineParams
{
  GroupXML_t fermact; // empty: that of the propagator
  // Used only if the record of the propagator does not hold exactly one StateInfo.
  std::string state_info;
  struct NamedObject_t
  {
    std::string gauge_id, prop_id;

    void members(Members& m)
    {
      m.required("gauge_id", gauge_id);
      m.required("prop_id", prop_id);
    }
  } named_obj;
};

void read(XMLReader& xml, const std::string& path, InlineMresParams& params)
{
  XMLReader entry(xml, path), param(entry, "Param");
  // The tag is optional. Without it the id stays empty, which func() takes as the sign to use the
  // propagator's own action.
  if (param.count("FermionAction") != 0) params.fermact = readXMLGroup(param, "FermionAction", "FermAct");
  params.state_info = readStateInfo(entry, "StateInfo");
  read(entry, "NamedObject", params.named_obj);
}

void write(XMLWriter& xml, const std::string& path, const InlineMresParams& params)
{
  push(xml, path);
  WrenIO::cout << "write mresparams: fermact=XX" << params.fermact.xml << "XX" << std::endl;
  write(xml, "Param", params.fermact.xml);
  xml << params.state_info;
  write(xml, "NamedObject", params.named_obj);
  write(xml, "xml_file", params.xml_file);
  pop(xml);
}

// Delta S for the action's operator Delta = (1 - eps^2) / 4.
LatticePropagator applyDelta(const LatticePropagator& S, const GroupXML_t& fermact, const GroupXML_t& invParam,
                             const GaugeField& u, const std::string& stateInfo)
{
  const Handle<FermionAction<LatticeFermion>> action(createFromGroup<FermionActionFactory>(fermact));
  const auto state = createState(*action, u, stateInfo);
  // A cast of pointers gives null on a mismatch instead of throwing, so both kinds of action can
  // be tried in turn.
  const auto* domainWall = dynamic_cast<const WilsonTypeFermAct5D<LatticeFermion>*>(&*action);
  const auto* overlap = dynamic_cast<const OverlapFermActBase*>(&*action);
  if (!domainWall && !overlap) throw std::string("No suitable cast found");
  // An action that fits both casts is treated as domain wall. Only that branch uses invParam.
  const Handle<LinearOperator<LatticeFermion>> Delta(domainWall ? domainWall->DeltaLs(state, invParam)
                                                                : overlap->DeltaLs(state));

  LatticePropagator delta_prop;
  LatticeFermion psi, chi;
  // Delta acts on one fermion field at a time, so S goes through it column by column: 12 columns
  // for 3 colours and 4 spins. The loops set each column of delta_prop, which has no value before.
  for (int color = 0; color < Nc; ++color)
    for (int spin = 0; spin < Ns; ++spin) {
      PropToFerm(S, psi, color, spin);
      (*Delta)(chi, psi, PLUS);
      FermToProp(chi, delta_prop, color, spin);
    }
  return delta_prop;
}

// The sums of a density over the slices, from the source's on.
void writeCorrelator(XMLWriter& xml_out, const char* group, const char* name, const LatticeReal& density,
                     const PropSourceConst_t& source)
{
  multi1d<Real> sums = sliceSums(density, source.j_decay);
  // Puts the slice of the source first and wraps the earlier ones round to the end. With 8 slices
  // and the source on slice 5, the order becomes 5, 6, 7, 0, 1, 2, 3, 4.
  std::rotate(sums.begin(), sums.begin() + sliceOnLattice(source.t_source, source.j_decay), sums.end());
  push(xml_out, group);
  write(xml_out, name, sums);
  pop(xml_out);
}

class InlineMres : public InlineMeasurement<InlineMresParams>
{
public:
  static constexpr MeasurementKind kind{.name = "MRES", .group = "mres", .readError = "Error reading data: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.named_obj.gauge_id, gauge_xml);
    pushGroup(xml_out, update_no);
    WrenIO::cout << " MRES" << std::endl;

    const char* const failure = ": map call failed: ";
    StoredQuark quark = guard(failure, [&] { return StoredQuark(params.named_obj.prop_id); });
    KestrelProp_t header;
    PropSourceConst_t source;
    guard(failure, [&] {
      read(quark.record_xml, "/Propagator/ForwardProp", header);
      read(quark.record_xml, "/Propagator/PropSource", source);
      // Called for its check alone, since j_decay selects the direction of all slice sums below.
      checkedDecayDir(source.j_decay);
    });
    const LatticePropagator& S = quark.data;
    const std::string recorded = "/Propagator/StateInfo";
    // The state recorded with the propagator wins over the input, so that Delta is built on the
    // state that S was computed with.
    const std::string stateInfo =
        quark.record_xml.count(recorded) == 1 ? elementText(quark.record_xml, recorded) : params.state_info;

    proginfo(xml_out);
    write(xml_out, "Input", params);
    write(xml_out, "Config_info", gauge_xml);
    quark.writeDocuments(xml_out, "Propagator_file_info", "Propagator_record_info");
    writeOutputVersion(xml_out, 1);
    MesPlq(xml_out, "Observables", u);
    writeSliceNorms(xml_out, "Forward_prop_correlator", "forward_prop_corr", S, source.j_decay);

    // An action from the input replaces the recorded one, but the inverter parameters passed on
    // still come from the record.
    const GroupXML_t& fermact = params.fermact.id.empty() ? header.fermact : params.fermact;
    WrenIO::cout << "FermAct = " << fermact.id << "\nTry generic WilsonTypeFermAct actions" << std::endl;
    const LatticePropagator delta_prop = guard(
        ": Error:", [&] { return applyDelta(S, fermact, header.invParam, u, stateInfo); },
        ": Action entered is not suitable to be cast to DWF ");

    // Per slice these are <S, Delta S>, |Delta S|^2 and |S|^2. The first over the third estimates
    // the residual mass: 0.002 over 2 gives 0.001.
    writeCorrelator(xml_out, "DeltaProp_correlator", "delta_prop_corr", localInnerProductReal(S, delta_prop), source);
    writeCorrelator(xml_out, "DeltaSqProp_correlator", "delta_sq_prop_corr", localNorm2(delta_prop), source);
    writeCorrelator(xml_out, "PsuedoPseudo_correlator", "pseudo_prop_corr", localNorm2(S), source);
    pop(xml_out);
  }
};
} // namespace

const std::string InlineMresEnv::name = InlineMres::kind.name;
bool InlineMresEnv::registerAll()
{
  static bool registered = false;
  // applyDelta() creates its action by name from a factory, so the Wilson-type actions are
  // registered along with the measurement.
  return registerOnce(registered, {WilsonTypeFermActsEnv::registerAll, registerMeasurement<InlineMres>});
}
} // namespace Kestrel
