/*
 * Builds a gauge state from a stored gauge field and stores the state's links under output_id.
 * func() first echoes the input and the field's own XML. It then writes the plaquettes twice, of
 * the field as it was and of the links, so that the output shows what the state changed.
 */
#include "meas/inline/glue/inline_gauge_state.h"

#include "actions/gauge/gaugestates/gaugestate_aggregate.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
namespace {
struct InlineGaugeStateParams : InlineParams
{
  GroupXML_t gauge_state;
  std::string gauge_id, output_id;

  void members(Members& m)
  {
    m.group("Param", [&] {
      m.version(1, "InlineGaugeStateParams::Param_t: ");
      m.kind("GaugeState", "Name", gauge_state);
    });
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("output_id", output_id);
    });
  }
};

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

    // The handle stays in scope to the end of func(), because both the second plaquettes and the
    // stored object are taken from state->getLinks().
    const Handle<GaugeState<>> state =
        guard(": map call failed: ", [&] { return CreateGaugeStateEnv::createState(params.gauge_state, u); });
    MesPlq(xml_out, "Link_observables", state->getLinks());
    // The XML that came with the source field is passed on with the new links.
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
