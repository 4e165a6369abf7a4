#include "meas/inline/glue/inline_gauge_state.h"

#include "actions/gauge/gaugestates/gaugestate_aggregate.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/glue/gluonic_params.h"

namespace Kestrel {
namespace {
struct InlineGaugeStateParams : InlineParams
{
  GroupXML_t gauge_state;
  std::string gauge_id, output_id;
};

void read(XMLReader& xml, const std::string& path, InlineGaugeStateParams& params)
{
  XMLReader entry(xml, path), param(entry, "Param");
  requireVersion(param, "InlineGaugeStateParams::Param_t", 1);
  params.gauge_state = readXMLGroup(param, "GaugeState", "Name");
  read(entry, "NamedObject/gauge_id", params.gauge_id);
  read(entry, "NamedObject/output_id", params.output_id);
}

void write(XMLWriter& xml, const std::string& path, const InlineGaugeStateParams& params)
{
  push(xml, path);
  push(xml, "Param");
  write(xml, "version", 1);
  xml << params.gauge_state.xml;
  pop(xml);
  push(xml, "NamedObject");
  write(xml, "gauge_id", params.gauge_id);
  write(xml, "output_id", params.output_id);
  pop(xml);
  pop(xml);
}

class InlineGaugeState : public InlineMeasurement<InlineGaugeStateParams>
{
public:
  static constexpr MeasurementKind kind{.name = "APPLY_GAUGE_STATE", .group = "apply_gauge_state", .ownFile = false};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    pushGroup(xml_out, update_no);
    write(xml_out, "Input", params);
    writeOutputVersion(xml_out, 1);

    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.gauge_id, gauge_xml);
    write(xml_out, "Config_info", gauge_xml);
    MesPlq(xml_out, "Observables", u);

    const Handle<GaugeState<>> state =
        guard(": map call failed: ", [&] { return CreateGaugeStateEnv::createState(params.gauge_state, u); });
    MesPlq(xml_out, "Link_observables", state->getLinks());
    storeObject(params.output_id, state->getLinks(), "gauge", gauge_xml);
    pop(xml_out);
  }
};
} // namespace

const std::string InlineGaugeStateEnv::name = InlineGaugeState::kind.name;
bool InlineGaugeStateEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineGaugeState>});
}
} // namespace Kestrel
