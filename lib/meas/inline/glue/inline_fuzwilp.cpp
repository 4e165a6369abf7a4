/*
 * Measures Wilson loops on gauge links that are smeared by APE steps. The input fills a parameter
 * struct, and the loop limits are checked once both groups are read. func() then takes the gauge
 * field from the named-object store and hands it with the settings to fuzwilp(), which writes the
 * results inside the XML group that func() opens and closes.
 */
#include "meas/inline/glue/inline_fuzwilp.h"

#include "meas/glue/fuzwilp.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
namespace {
struct InlineFuzzedWilsonLoopParams : InlineParams
{
  int j_decay, tmax;
  int n_smear, BlkMax; // APE steps, and the sweeps of their projection
  Real sm_fact, BlkAccu;
  std::string gauge_id;

  void members(Members& m)
  {
    m.group("Param", [&] {
      m.required("j_decay", j_decay);
      m.required("tmax", tmax);
      m.required("n_smear", n_smear);
      m.required("sm_fact", sm_fact);
      m.required("BlkMax", BlkMax);
      m.required("BlkAccu", BlkAccu);
    });
    m.group("NamedObject", [&] { m.required("gauge_id", gauge_id); });
    // Comes after the groups, since it needs j_decay and tmax filled in.
    checkLoopLimits(j_decay, tmax);
  }
};

class InlineFuzzedWilsonLoop : public InlineMeasurement<InlineFuzzedWilsonLoopParams>
{
public:
  static constexpr MeasurementKind kind{
      .name = "FUZZED_WILSON_LOOP", .group = "APE_Smeared_Wilsonloop", .ownFile = false};
  using InlineMeasurement::InlineMeasurement;

private:
  // A missing gauge field is reported by the main program.
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    const auto& u = TheNamedObjMap::Instance().getData<GaugeField>(params.gauge_id);
    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.group << std::endl;
    // BlkAccu goes before BlkMax in this call, the reverse of their order in the input.
    fuzwilp(u, params.j_decay, params.tmax, params.n_smear, params.sm_fact, params.BlkAccu, params.BlkMax, xml_out);
    pop(xml_out);
  }
};
} // namespace

const std::string InlineFuzzedWilsonLoopEnv::name = InlineFuzzedWilsonLoop::kind.name;
bool InlineFuzzedWilsonLoopEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineFuzzedWilsonLoop>});
}
} // namespace Kestrel
