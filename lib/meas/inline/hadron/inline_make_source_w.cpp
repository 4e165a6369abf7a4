/*
 * Instantiates the shared MakeSource template for a LatticePropagator, which holds all colour and
 * spin columns, and registers it under its own name.
 */
#include "meas/inline/hadron/inline_make_source_w.h"

#include "meas/inline/hadron/make_source.h"
#include "meas/sources/source_const_aggregate.h"

namespace Kestrel {
namespace {
class InlineMakeSource : public MakeSource<LatticePropagator>
{
public:
  static constexpr MeasurementKind kind{.name = "MAKE_SOURCE",
                                        .group = "make_source",
                                        .readError = "InlineMakeSourceParams: Caught Exception reading XML: "};
  using MakeSource::MakeSource;
};
} // namespace

const std::string InlineMakeSourceEnv::name = InlineMakeSource::kind.name;
bool InlineMakeSourceEnv::registerAll()
{
  // Kept between calls, so the source constructions and the measurement are registered together on
  // the first one.
  static bool registered = false;
  return registerOnce(registered, {QuarkSourceConstructionEnv::registerAll, registerMeasurement<InlineMakeSource>});
}
} // namespace Kestrel
