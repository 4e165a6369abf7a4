#include "meas/inline/hadron/inline_apply_fermstate_w.h"

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
namespace {
struct InlineFermStateParams : InlineParams
{
  GroupXML_t ferm_state; // "FermState", its kind in "Name"
  struct NamedObject_t
  {
    std::string gauge_id, output_id;
  } named_obj;
};

void read(XMLReader& xml, const std::string& path, InlineFermStateParams& params)
{
  XMLReader entry(xml, path);
  int version;
  read(entry, "Param/version", version);
  if (version != 1) abortRun("InlineFermStateParams::Param_t: " + std::to_string(version) + " unsupported.");
  XMLReader param(entry, "Param");
  params.ferm_state = readXMLGroup(param, "FermState", "Name");
  read(entry, "NamedObject/gauge_id", params.named_obj.gauge_id);
  read(entry, "NamedObject/output_id", params.named_obj.output_id);
}

void write(XMLWriter& xml, const std::string& path, const InlineFermStateParams& params)
{
  push(xml, path);
  push(xml, "Param");
  write(xml, "version", 2); // of the output; inputs are version 1
  xml << params.ferm_state.xml;
  pop(xml);
  push(xml, "NamedObject");
  write(xml, "gauge_id", params.named_obj.gauge_id);
  write(xml, "output_id", params.named_obj.output_id);
  pop(xml);
  pop(xml);
}

class InlineFermState : public InlineMeasurement<InlineFermStateParams>
{
public:
  static constexpr MeasurementKind kind{.name = "APPLY_FERM_STATE", .group = "apply_ferm_state", .ownFile = false};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.named_obj.gauge_id, gauge_xml);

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

    storeObject(params.named_obj.output_id, state->getLinks(), "gauge", gauge_xml);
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
