/*
 * Joins a quark and an antiquark in colour at zero momentum. SliceProducts sums the colour
 * products over each slice for all pairs of spins; mescomp() then sorts the sums into a block with
 * five indices and puts in the signs of gamma_5, and convertMescomp() copies that block in its
 * memory order.
 */
#include "meas/hadron/mescomp_w.h"

#include "meas/hadron/slice_products.h"

namespace Kestrel {
namespace {
constexpr int spins = Ns * Ns, colors = Nc * Nc, components = spins * spins; // of one quark, and of two
}

void mescomp(multiNd<Complex>& block, const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
             const SftMom& phases, int t0)
{
  using Products = SliceProducts<spins, colors, spins>;
  const auto antiquark = [&](Products::Left& A, const LaneSites& lanes) {
    LanePropagator S1;
    load(S1, quark_prop_1, lanes);
    for (int a = 0; a < spins; ++a)
      for (int k = 0; k < colors; ++k) A[a][k] = conj(S1.elem(a / Ns, a % Ns).elem(k / Nc, k % Nc));
  };
  const auto quark = [&](int x, int k, int b) {
    return quark_prop_2.elem(x).elem(b / Ns, b % Ns).elem(k / Nc, k % Nc);
  };
  const Products sums(SftMom(0, false, phases.decayDir()), antiquark, quark);

  const int Lt = phases.numSlices();
  multi1d<int> extents(5);
  extents = Ns;
  extents[4] = Lt;
  block.resize(extents);
  for (int n = 0; n < components; ++n) {
    const auto [s3, s2, s1, s0] = crtesn(n, std::array{Ns, Ns, Ns, Ns});
    // gamma_5 on both sides only changes signs: spins 0 and 1 have one sign, 2 and 3 the other. So
    // s1 = 1 with s3 = 2 gives -1.
    const double gamma5s = (s1 < 2) == (s3 < 2) ? 1 : -1;
    // Adding Lt keeps the remainder from going negative: with Lt = 8 and t0 = 3, entry t = 1 takes
    // slice 6.
    for (int t = 0; t < Lt; ++t)
      block.begin()[n * Lt + t] = gamma5s * sums(0, (t - t0 + Lt) % Lt, s3 * Ns + s1, s0 * Ns + s2);
  }
}

void convertMescomp(multi1d<Complex>& list, const multiNd<Complex>& block, int j_decay)
{
  list.resize(components * Layout::lattSize()[j_decay]);
  std::copy_n(block.begin(), list.size(), list.begin());
}
} // namespace Kestrel
