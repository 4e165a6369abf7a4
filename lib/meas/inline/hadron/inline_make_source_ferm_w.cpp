/*
 * Instantiates the shared MakeSource template for a LatticeFermion, adding only the name, the XML
 * group and the error text.
 */
#include "meas/inline/hadron/inline_make_source_ferm_w.h"

#include "meas/inline/hadron/make_source.h"
#include "meas/sources/source_const_aggregate.h"

namespace Kestrel {
namespace {
class InlineMakeSourceFerm : public MakeSource<LatticeFermion>
{
public:
  static constexpr MeasurementKind kind{.name = "MAKE_SOURCE_FERM",
                                        .group = "make_source",
                                        .readError = "InlineMakeSourceFermParams: Caught Exception reading XML: "};
  using MakeSource::MakeSource;
};
} // namespace

const std::string InlineMakeSourceFermEnv::name = InlineMakeSourceFerm::kind.name;
bool InlineMakeSourceFermEnv::registerAll()
{
  static bool registered = false;
  // Registers the source constructions too, so that the input can select one by name even when
  // this measurement is registered alone.
  return registerOnce(registered, {QuarkSourceConstructionEnv::registerAll, registerMeasurement<InlineMakeSourceFerm>});
}
} // namespace Kestrel
