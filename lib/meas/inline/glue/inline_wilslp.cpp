/*
 * Measures Wilson loops on the links of a stored gauge field, seen through an optional gauge
 * state. The parameters choose the types of loop and two directions, which are checked after
 * reading. func() does the lookup, the state and the measurement under one guard, and wilslp()
 * writes its results into the open XML group.
 */
#include "meas/inline/glue/inline_wilslp.h"

#include "actions/gauge/gaugestates/gaugestate_aggregate.h"
#include "io/decay_axis.h"
#include "meas/glue/wilslp.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
namespace {
struct InlineWilsonLoopParams : InlineParams
{
  // The bits add up: 3 asks for space-like and time-like loops, and 7 asks for off-axis loops as
  // well.
  int kind; // bits: 1 space-like, 2 time-like, 4 off-axis loops
  int j_decay, t_dir;
  GroupXML_t gauge_state;
  std::string gauge_id;

  void members(Members& m)
  {
    m.required("Frequency", frequency);
    m.group("Param", [&] {
      m.version(3, "InlineWilsonLoopParams::Param_t: ");
      m.required("kind", kind);
      m.required("j_decay", j_decay);
      m.required("t_dir", t_dir);
      m.kind("GaugeState", "Name", gauge_state, CreateGaugeStateEnv::nullXMLGroup);
    });
    m.group("NamedObject", [&] { m.required("gauge_id", gauge_id); });
    checkedDecayDir(j_decay);
    checkDirection("t_dir", t_dir);
  }
};

class InlineWilsonLoop : public InlineMeasurement<InlineWilsonLoopParams>
{
public:
  static constexpr MeasurementKind kind{.name = "WILSLP", .group = "WilsonLoop", .ownFile = false};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    guard(": caught error: ", [&] {
      const auto& u = TheNamedObjMap::Instance().getData<GaugeField>(params.gauge_id);
      const Handle<GaugeState<>> state = CreateGaugeStateEnv::createState(params.gauge_state, u);

      pushGroup(xml_out, update_no);
      write(xml_out, "decay_dir", params.j_decay);
      write(xml_out, "t_dir", params.t_dir);
      // params.kind is the bit mask from the input; plain kind would be the static description of
      // the measurement.
      wilslp(state->getLinks(), params.j_decay, params.t_dir, params.kind, xml_out, "wilslp");
      pop(xml_out);
    });
  }
};
} // namespace

const std::string InlineWilsonLoopEnv::name = InlineWilsonLoop::kind.name;
bool InlineWilsonLoopEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {CreateGaugeStateEnv::registerAll, registerMeasurement<InlineWilsonLoop>});
}
} // namespace Kestrel
