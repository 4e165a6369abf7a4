/*
 * Computes a static quark's propagator along one line of links, and joins it with two light quarks
 * into baryon correlators. The static quark exists on that line alone, so the light propagators
 * are needed just at its sites.
 */
#include "meas/hadron/barQll_w.h"

#include "meas/hadron/static_line.h"

namespace Kestrel {
void HeavyQuarkProp(LatticeColorMatrix& Qprop, const multi1d<LatticeColorMatrix>& u, const multi1d<int>& src_coord,
                    int length)
{
  const StaticLine line(src_coord, length);
  Qprop = line.field(line.quark(u));
}

void Qll(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
         const LatticePropagator& quark_prop_2, const multi1d<int>& src_coord, const SftMom& phases, XMLWriter& xml,
         const std::string& xml_group)
{
  constexpr std::pair<const char*, int> channels[] = {{"LambdaQ", 5}, {"SigmaQx", 11}, {"SigmaQy", 8}, {"SigmaQz", 14}};
  const StaticLine line(src_coord, phases.numSlices());
  const multi1d<ColorMatrix> Q = line.quark(u);
  const multi1d<Propagator> S1 = line.valuesOf(quark_prop_1), S2 = line.valuesOf(quark_prop_2);

  push(xml, xml_group);
  for (const auto& [name, n] : channels) {
    const auto G = Gamma(n);
    const auto baryon = [&](int t) -> Complex {
      // The contraction joins two colour indices of the light quarks and leaves a colour matrix in
      // spin space. The trace over spin comes first, and the product with Q[t] then closes the
      // colours.
      const Propagator diquark = quarkContract13(S1[t] * G, G * S2[t]);
      return traceColor(Q[t] * traceSpin(diquark));
    };
    write(xml, name, line.correlator(phases, baryon));
  }
  pop(xml);
}
} // namespace Kestrel
