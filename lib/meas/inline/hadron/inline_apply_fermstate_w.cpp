#include "meas/inline/hadron/inline_apply_fermstate_w.h"

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
namespace {
struct InlineFermStateParams : InlineParams
{
  GroupXML_t ferm_state; // "FermState", its kind in "Name"
  std::string gauge_id, output_id;

  void members(Members& m)
  {
    m.group("Param", [&] {
      m.version(m.reading() ? 1 : 2, "InlineFermStateParams::Param_t: ");
      m.kind("FermState", "Name", ferm_state);
    });
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("output_id", output_id);
    });
  }
};

class InlineFermState : public InlineMeasurement<InlineFermStateParams>
{
public:
  static constexpr MeasurementKind kind{.name = "APPLY_FERM_STATE", .group = "apply_ferm_state", .ownFile = false};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.gauge_id, gauge_xml);

    pushGroup(xml_out, update_no);
    write(xml_out, "Input", params);
    writeOutputVersion(xml_out, 1);
    write(xml_out, "Config_info", gauge_xml);
    MesPlq(xml_out, "Observables", u);

    const Handle<FermState<LatticeFermion>> state = guard(": map call failed: ", [&] {
      const Handle<CreateFermState<LatticeFermion>> createState(
          createFromGroup<CreateFermStateFactory<LatticeFermion>>(params.ferm_state));
      return Handle<FermState<LatticeFermion>>((*createState)(u));
    });
    MesPlq(xml_out, "Link_observables", state->getLinks());

    storeObject(params.output_id, state->getLinks(), "gauge", gauge_xml);
    pop(xml_out);
  }
};
} // namespace

// The states themselves are registered by the fermion actions.
const std::string InlineFermStateEnv::name = InlineFermState::kind.name;
bool InlineFermStateEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineFermState>});
}
} // namespace Kestrel
