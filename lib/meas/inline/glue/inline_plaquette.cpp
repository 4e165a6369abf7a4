/*
 * Writes the plaquettes of a stored gauge field, as seen through an optional gauge state. The
 * parameters come from the list shared with the Polyakov loop. func() makes the state first and
 * opens its XML group afterwards.
 */
#include "meas/inline/glue/inline_plaquette.h"

#include "actions/gauge/gaugestates/gaugestate_aggregate.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/glue/gluonic_params.h"

namespace Kestrel {
namespace {
struct InlinePlaquetteParams : GluonicParams
{
  void members(Members& m) { list(m, "InlinePlaquetteParams::Param_t"); }
};

class InlinePlaquette : public InlineMeasurement<InlinePlaquetteParams>
{
public:
  static constexpr MeasurementKind kind{
      .name = "PLAQUETTE", .group = "Plaquette", .ownFile = false, .closing = MeasurementKind::SILENT};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    // The guard covers both the lookup of the field and the making of the state. A failure in
    // either comes before pushGroup(), so no group is left open.
    const Handle<GaugeState<>> state = guard(": map call failed: ", [&] {
      const auto& u = TheNamedObjMap::Instance().getData<GaugeField>(params.gauge_id);
      return CreateGaugeStateEnv::createState(params.gauge_state, u);
    });
    pushGroup(xml_out, update_no);
    writePlaquettes(xml_out, state->getLinks());
    pop(xml_out);
  }
};
} // namespace

const std::string InlinePlaquetteEnv::name = InlinePlaquette::kind.name;
bool InlinePlaquetteEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {CreateGaugeStateEnv::registerAll, registerMeasurement<InlinePlaquette>});
}
} // namespace Kestrel
