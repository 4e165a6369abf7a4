/*
 * Computes hadron correlators for each pair of quark propagators in the input and writes them as
 * XML. measureAll() of the Spectrum base drives the loop over sink_pairs and hands each pair, once
 * read, to measurePair() together with the gauge field. There one set of momentum phases serves
 * the mesons, the currents and the baryons, each of which the input can switch off.
 */
#include "meas/inline/hadron/inline_hadspec_w.h"

#include "meas/hadron/barhqlq_w.h"
#include "meas/hadron/curcor2_w.h"
#include "meas/hadron/mesons2_w.h"
#include "meas/inline/hadron/spectrum.h"

namespace Kestrel {
namespace {
struct Param_t
{
  bool MesonP, CurrentP, BaryonP; // what to compute; currents are for point sinks only
  bool time_rev;                  // baryons: the mean with those that run backwards in time
  int mom2_max;                   // the largest squared momentum, in integers
  bool avg_equiv_mom;             // the mean over momenta that differ by signs and order

  void members(Members& m)
  {
    m.version(1);
    m.required("MesonP", MesonP);
    m.required("CurrentP", CurrentP);
    m.required("BaryonP", BaryonP);
    m.required("time_rev", time_rev);
    m.required("mom2_max", mom2_max);
    m.required("avg_equiv_mom", avg_equiv_mom);
  }
};

using InlineHadSpecParams = PairSpectrumParams<Param_t>;

class InlineHadSpec : public Spectrum<InlineHadSpecParams>
{
public:
  static constexpr MeasurementKind kind{.name = "HADRON_SPECTRUM",
                                        .group = "hadspec",
                                        .readError = "InlineHadSpecParams: Caught Exception reading XML: "};
  using Spectrum::Spectrum;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    measureAll(update_no, xml_out, " HADSPEC: Spectroscopy for Wilson-like fermions", 14, params.sink_pairs,
               [&](const Props_t& ids, const GaugeField& u) { measurePair(xml_out, readAllSinks(ids), u); });
  }

  void measurePair(XMLWriter& xml_out, const AllSinkProps_t& pair, const GaugeField& u) const
  {
    // Binds by position, not by name. The order must match the fields of Param_t: five of the six
    // are bool, so a swap there would still compile and silently exchange two switches.
    const auto& [MesonP, CurrentP, BaryonP, time_rev, mom2_max, avg_equiv_mom] = params.param;
    const auto& [first, second] = pair;
    const multi1d<int> t_srce = sourceSite(first);
    // Must precede the phases, which take the source site and decay direction from the first
    // propagator alone.
    checkPair(pair);
    const SftMom phases(mom2_max, t_srce, avg_equiv_mom, first.decayDir());
    writePairs(xml_out, {pair}, false);

    const ShortNames names(first);
    const LatticePropagator &S1 = first.field(), &S2 = second.field();
    const int t0 = first.sourceSlice();
    if (MesonP) mesons2(S1, S2, phases, t0, xml_out, names.prefix() + "_Wilson_Mesons");
    // With another sink the currents are left out without an error, even if CurrentP is set. Only
    // they need the links u.
    if (CurrentP && names.sink == "Point")
      curcor2(u, S1, S2, phases, t0, 3, xml_out, names.source + "_Point_Meson_Currents");
    if (BaryonP) // takes the pair the other way round
      barhqlq(S2, S1, phases, t0, first.timeBoundary(), time_rev, xml_out, names.prefix() + "_Wilson_Baryons");
  }
};
} // namespace

const std::string InlineHadSpecEnv::name = InlineHadSpec::kind.name;
bool InlineHadSpecEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineHadSpec>});
}
} // namespace Kestrel
