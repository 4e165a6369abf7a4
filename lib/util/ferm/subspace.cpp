/*
 * Takes scalar products and linear combinations of sets of fermion vectors block by block: the
 * loops over vector pairs run inside the loop over blocks, so a block stays in the cache while all
 * pairs use it. The functions share one coefficient layout, j v.size() + i.
 */
#include "util/ferm/subspace.h"

namespace Kestrel {
namespace {
// Adds c v to x for n doubles, real and imaginary parts alternating, so n must be even. x and v
// must not overlap.
void addMultiple(double* __restrict x, std::complex<double> c, const double* __restrict v, int n)
{
  const double re = c.real(), im = c.imag();
  for (int i = 0; i < n; i += 2) {
    x[i] = x[i] + re * v[i] + -im * v[i + 1];
    x[i + 1] = x[i + 1] + re * v[i + 1] + im * v[i];
  }
}
} // namespace

Coefficients overlaps(ConstVectorSet v, const std::vector<ConstSlices>& x, const OrderedSubset& s)
{
  Coefficients c(v.size() * x.size());
  if (c.empty()) return c;
  forEachBlock(s, v.slices(), [&](Block b) {
    for (int i = 0; i < v.size(); ++i)
      for (size_t j = 0; j < x.size(); ++j) {
        const auto [re, im] = Wren::Internal::complexDot(b(v[i]), b(x[j]), b.n);
        c[j * v.size() + i] += std::complex(re, im);
      }
  });
  Wren::Internal::globalSumArray(reinterpret_cast<double*>(c.data()), 2 * c.size());
  return c;
}

void addCombinations(const std::vector<Slices>& x, const Coefficients& c, ConstVectorSet v, const OrderedSubset& s)
{
  if (c.empty()) return;
  forEachBlock(s, v.slices(), [&](Block b) {
    for (int i = 0; i < v.size(); ++i)
      for (size_t j = 0; j < x.size(); ++j) addMultiple(b(x[j]), c[j * v.size() + i], b(v[i]), b.n);
  });
}

void changeBasis(VectorSet v, const Coefficients& U, const OrderedSubset& s)
{
  const int N = v.size();
  // The v_j are overwritten while later ones still need the old vectors, so the block is saved for
  // all N first. With U = {0, 1, 1, 0}, v_0 and v_1 swap.
  std::vector<double> old(N * Block::maxSites * Block::perSite);
  forEachBlock(s, v.slices(), [&](Block b) {
    for (int i = 0; i < N; ++i) std::copy_n(b(v[i]), b.n, &old[i * b.n]);
    for (int j = 0; j < N; ++j) {
      std::fill_n(b(v[j]), b.n, 0.0);
      for (int i = 0; i < N; ++i)
        if (U[j * N + i] != 0.0) addMultiple(b(v[j]), U[j * N + i], &old[i * b.n], b.n);
    }
  });
}

void copyVector(Slices to, ConstSlices from, const OrderedSubset& s)
{
  for (size_t n = 0; n < to.size(); ++n) to[n][s] = from[n];
}
} // namespace Kestrel
