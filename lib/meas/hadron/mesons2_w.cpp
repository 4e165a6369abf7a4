#include "meas/hadron/mesons2_w.h"

#include "meas/hadron/propagator_lanes.h"

namespace Kestrel {
namespace {
constexpr int gammas = 16;

// The sum over colours of conj(a) b.
WREN_INLINE LaneComplex colorProduct(const PColorMatrix<LaneComplex, Nc>& a, const PColorMatrix<LaneComplex, Nc>& b)
{
  LaneComplex sum = conj(a.elem(0, 0)) * b.elem(0, 0);
  for (int ij = 1; ij < Nc * Nc; ++ij) sum = sum + conj(a.elem(ij / Nc, ij % Nc)) * b.elem(ij / Nc, ij % Nc);
  return sum;
}

// tr[ S2^+ (gamma_5 Gamma(n)) S1 (Gamma(n) gamma_5) ] for all n. A gamma matrix moves spin s to s ^ flip, by the same
// flip for four of the sixteen, which share the products of colours: 6000 flops a site.
WREN_INLINE void contract(const LanePropagator& S1, const LanePropagator& S2, LaneComplex (&corr)[gammas])
{
  for (int flip = 0; flip < Ns; ++flip) {
    LaneComplex product[Ns][Ns];
    for (int s = 0; s < Ns; ++s)
      for (int t = 0; t < Ns; ++t) product[s][t] = colorProduct(S2.elem(s, t ^ flip), S1.elem(s ^ flip, t));

    for (int n = 0; n < gammas; ++n) {
      const GammaMatrix left = gammaMatrices[15] * gammaMatrices[n], right = gammaMatrices[n] * gammaMatrices[15];
      if (left.column[0] != flip) continue;
      zero_rep(corr[n]);
      for (int s = 0; s < Ns; ++s)
        for (int t = 0; t < Ns; ++t) corr[n] = corr[n] + timesPowerOfI(left.power[s] + right.power[t], product[s][t]);
    }
  }
}
} // namespace

void mesons2(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2, const SftMom& phases, int t0,
             XMLWriter& xml, const std::string& xml_group)
{
  multi1d<LatticeComplex> meson_prop(gammas);
  forEachSiteInLanes(all, [&](const LaneSites& lanes) { // reads 4608 bytes a site
    LanePropagator S1, S2;
    load(S1, quark_prop_1, lanes);
    load(S2, quark_prop_2, lanes);
    LaneComplex corr[gammas];
    contract(S1, S2, corr);
    for (int n = 0; n < gammas; ++n) store(corr[n], meson_prop[n], lanes);
  });

  multi1d<Correlator> correlators = phases.sft(meson_prop);
  for (Correlator& corr : correlators) corr = fromSource(corr, t0);
  writeCorrelators(xml, xml_group, "gamma_value", "mesprop", phases, correlators);
}
} // namespace Kestrel
