/*
 * Joins three quark propagators in colour and sums over the slices, keeping the spin indices open.
 * The work is cast as a product of matrices: pairs of the first two quarks on the left, the third
 * on the right, with colour and site as the summed index.
 */
#include "meas/hadron/barcomp_w.h"

#include "meas/hadron/slice_products.h"

namespace Kestrel {
namespace {
constexpr int spins = Ns * Ns, colors = Nc * Nc, components = spins * spins * spins; // of one quark, and of three
}

void barcomp(multiNd<Complex>& block, const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
             const LatticePropagator& quark_prop_3, const SftMom& phases, int t0, int bc)
{
  // The 256 diquarks of the first two times the third: 0.37 Mflop a site.
  using Products = SliceProducts<spins * spins, colors, spins>;
  const auto diquarks = [&](Products::Left& D, const LaneSites& lanes) {
    LanePropagator S1, S2;
    load(S1, quark_prop_1, lanes);
    load(S2, quark_prop_2, lanes);
    for (int a = 0; a < spins; ++a)
      for (int b = 0; b < spins; ++b) {
        const auto diquark = quarkContractXX(S1.elem(a / Ns, a % Ns), S2.elem(b / Ns, b % Ns));
        // Row and column are swapped against third(), so that the sum over k is the trace of a
        // product of colour matrices. For k = 5 this takes element (2, 1) and third() takes (1,
        // 2).
        for (int k = 0; k < colors; ++k) D[a * spins + b][k] = diquark.elem(k % Nc, k / Nc);
      }
  };
  const auto third = [&](int x, int k, int c) {
    return quark_prop_3.elem(x).elem(c / Ns, c % Ns).elem(k / Nc, k % Nc);
  };
  const Products sums(SftMom(0, false, phases.decayDir()), diquarks, third);

  const int Lt = phases.numSlices();
  multi1d<int> extents(7);
  extents = Ns;
  extents[6] = Lt;
  block.resize(extents);
  for (int n = 0; n < components; ++n) {
    const auto [s5, s4, s3, s2, s1, s0] = crtesn(n, std::array{Ns, Ns, Ns, Ns, Ns, Ns});
    for (int t = 0; t < Lt; ++t) {
      const double sign = bc < 0 && t < t0 ? -1 : 1;
      // The slice runs fastest in the block, then s5. For n = 6, s5 = 2 and s4 = 1 and the rest
      // are 0, so the left index is 8 * 16 + 4 = 132.
      block.begin()[n * Lt + t] = sign * sums(0, t, (s5 * Ns + s2) * spins + s4 * Ns + s1, s3 * Ns + s0);
    }
  }
}

void convertBarcomp(multi1d<Complex>& list, const multiNd<Complex>& block, int j_decay)
{
  // j_decay must be the direction that barcomp() summed across, or the length does not match the
  // block.
  list.resize(components * Layout::lattSize()[j_decay]);
  std::copy_n(block.begin(), list.size(), list.begin());
}
} // namespace Kestrel
