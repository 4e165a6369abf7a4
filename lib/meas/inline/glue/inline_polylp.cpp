/*
 * Measures the Polyakov loops of a stored gauge field, after an optional gauge state is applied to
 * its links. The parameters come from the list shared with the plaquette. func() computes first
 * and writes the whole array as one element.
 */
#include "meas/inline/glue/inline_polylp.h"

#include "actions/gauge/gaugestates/gaugestate_aggregate.h"
#include "meas/glue/polylp.h"
#include "meas/inline/glue/gluonic_params.h"

namespace Kestrel {
namespace {
struct InlinePolyakovLoopParams : GluonicParams
{
  void members(Members& m) { list(m, "InlinePolyakovLoopParams::Param_t"); }
};

class InlinePolyakovLoop : public InlineMeasurement<InlinePolyakovLoopParams>
{
public:
  static constexpr MeasurementKind kind{
      .name = "POLYAKOV_LOOP", .group = "PolyakovLoop", .ownFile = false, .closing = MeasurementKind::SILENT};
  using InlineMeasurement::InlineMeasurement;

private:
  // A missing gauge field is reported by the main program.
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    const auto& u = TheNamedObjMap::Instance().getData<GaugeField>(params.gauge_id);
    const Handle<GaugeState<>> state = CreateGaugeStateEnv::createState(params.gauge_state, u);
    multi1d<Complex> poly_loop;
    polylp(state->getLinks(), poly_loop);

    // The group is opened only when the result is there, so an exception from the lookup, the
    // state or polylp() leaves no half-written group behind.
    pushGroup(xml_out, update_no);
    write(xml_out, "poly_loop", poly_loop);
    pop(xml_out);
  }
};
} // namespace

const std::string InlinePolyakovLoopEnv::name = InlinePolyakovLoop::kind.name;
bool InlinePolyakovLoopEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {CreateGaugeStateEnv::registerAll, registerMeasurement<InlinePolyakovLoop>});
}
} // namespace Kestrel
