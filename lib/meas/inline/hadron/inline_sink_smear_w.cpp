/*
 * Gives the generic SmearSink measurement a name, an input group and a registration for
 * LatticePropagator; the work itself is left to that base class.
 */
#include "meas/inline/hadron/inline_sink_smear_w.h"

#include "meas/inline/hadron/sink_smear.h"
#include "meas/sinks/sink_smearing_aggregate.h"
#include "meas/sources/source_smearing_aggregate.h"

namespace Kestrel {
namespace {
class InlineSinkSmear : public SmearSink<LatticePropagator>
{
public:
  static constexpr MeasurementKind kind{.name = "SINK_SMEAR",
                                        .group = "sink_smear",
                                        .readError = "Params: Caught Exception reading XML: ",
                                        .ownFile = false};
  using SmearSink::SmearSink;
};
} // namespace

const std::string InlineSinkSmearEnv::name = InlineSinkSmear::kind.name;
bool InlineSinkSmearEnv::registerAll()
{
  static bool registered = false;
  // Registers the source smearings as well as the sink ones, so that both sets are available to
  // the measurement.
  return registerOnce(registered, {QuarkSinkSmearingEnv::registerAll, QuarkSourceSmearingEnv::registerAll,
                                   registerMeasurement<InlineSinkSmear>});
}
} // namespace Kestrel
