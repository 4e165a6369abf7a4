/*
 * Computes correlators of light quarks with static ones for the pairs of sink propagators in the
 * input. measureAll hands the ids of a pair to measurePair, which checks the pair, writes its
 * description and runs the meson, baryon and meson pair contractions that are switched on. The
 * label prefix and the decay axis come from the first propagator, while each propagator keeps its
 * own source site.
 */
#include "meas/inline/hadron/inline_static_light_spec_w.h"

#include "meas/hadron/barQll_w.h"
#include "meas/hadron/mesQlPOT_w.h"
#include "meas/hadron/mesQl_w.h"
#include "meas/inline/hadron/spectrum.h"

namespace Kestrel {
namespace {
struct Param_t
{
  bool MesonP, BaryonP, MesonPot, BaryonPot; // what to compute

  void members(Members& m)
  {
    m.version(1);
    m.required("MesonP", MesonP);
    m.required("BaryonP", BaryonP);
    m.required("MesonPot", MesonPot);
    m.required("BaryonPot", BaryonPot);
  }
};

using InlineStaticLightSpecParams = PairSpectrumParams<Param_t>;

class InlineStaticLightSpec : public Spectrum<InlineStaticLightSpecParams>
{
public:
  static constexpr MeasurementKind kind{.name = "STATIC_LIGHT_SPECTRUM",
                                        .group = "StaticLightSpec",
                                        .readError = "InlineStaticLightSpecParams: Caught Exception reading XML: "};
  using Spectrum::Spectrum;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    measureAll(update_no, xml_out, " StaticLightSpec: Spectroscopy for Wilson-like fermions", 14, params.sink_pairs,
               [&](const Props_t& ids, const GaugeField& u) { measurePair(xml_out, readAllSinks(ids), u); });
  }

  void measurePair(XMLWriter& xml_out, const AllSinkProps_t& pair, const GaugeField& u) const
  {
    const auto& [first, second] = pair;
    const multi1d<int> x1 = sourceSite(first), x2 = sourceSite(second);
    checkPair(pair);
    const SftMom phases(0, true, first.decayDir());
    writePairs(xml_out, {pair}, false);

    const std::string prefix = ShortNames(first).prefix();
    const LatticePropagator &S1 = first.field(), &S2 = second.field();
    // These names bind by position, not by name: changing the order of the fields in Param_t
    // without changing it here would swap the switches with no compile error, as all four are
    // bool.
    const auto& [MesonP, BaryonP, MesonPot, BaryonPot] = params.param;
    if (MesonP) {
      Qlbar(u, S1, x1, phases, xml_out, prefix + "_Wilson_Qlmeson");
      // Ids a and b give two mesons under the same label; a pair of a with itself gives one, since
      // the second would repeat it.
      if (second.prop_id != first.prop_id) Qlbar(u, S2, x2, phases, xml_out, prefix + "_Wilson_Qlmeson");
    }
    if (BaryonP) Qll(u, S1, S2, x1, phases, xml_out, prefix + "_Wilson_QllBaryons");
    if (MesonPot) QlQlPOT(u, S1, S2, x1, x2, phases, xml_out, prefix + "_Wilson_QlQlPotential");
    if (BaryonPot) WrenIO::cout << kind.name << " Baryon-Baryon potential not implemented" << std::endl;
  }
};
} // namespace

const std::string InlineStaticLightSpecEnv::name = InlineStaticLightSpec::kind.name;
bool InlineStaticLightSpecEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineStaticLightSpec>});
}
} // namespace Kestrel
