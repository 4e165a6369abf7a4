/*
 * Holds the two vector updates of a conjugate gradient iteration. Each public template walks over
 * the slices of a field, finds the block of doubles on the contiguous sites, and hands it to a
 * plain loop over pointers. Only subtractNorm2 communicates between nodes.
 */
#include "conjugate_gradient.h"

namespace Kestrel {
namespace {
template <class T> long countOn(const OLattice<T>&, const OrderedSubset& s)
{
  // end() is the last site itself, hence the + 1: sites 0 to 7 with 24 numbers each give 192. The
  // cast comes first so that the arithmetic is done in long.
  return (long(s.end()) - s.start() + 1) * numbers<T>;
}

// 32 chains of additions: enough to fill the vector registers while each waits for its last sum.
double subtractNorm2(double* r, double a, const double* x, long n)
{
  constexpr int chains = 32;
  double norm[chains] = {};
  const auto step = [=](double& r, double x, double& norm) {
    r -= a * x;
    norm += r * r;
  };
  long i = 0;
  for (; i + chains <= n; i += chains)
#pragma GCC ivdep
    for (int c = 0; c < chains; ++c) step(r[i + c], x[i + c], norm[c]);
  // Fewer than 32 numbers are left, so c stays within norm: n = 70 leaves 6.
  for (int c = 0; i < n; ++i, ++c) step(r[i], x[i], norm[c]);
  // Adds the upper half to the lower, 16, 8, 4, 2 and then 1 sums, until the total is in norm[0].
  for (int half = chains / 2; half > 0; half /= 2)
    for (int c = 0; c < half; ++c) norm[c] += norm[c + half];
  return norm[0];
}

// psi has to take the old p before p is overwritten. The arrays must not overlap.
void advance(double* psi, double a, double* p, double b, const double* r, long n)
{
#pragma GCC ivdep
  for (long i = 0; i < n; ++i) {
    psi[i] += a * p[i];
    p[i] = r[i] + b * p[i];
  }
}
} // namespace

void requireFiniteResidual(double cp, int iteration)
{
  if (std::isfinite(cp)) return;
  abortRun("Conjugate gradient: the residual is not finite at iteration " + std::to_string(iteration) +
           ": is the operator singular, or the source not finite?");
}

template <class Field> double subtractNorm2(Field& r, double a, const Field& x, const OrderedSubset& s)
{
  double norm = 0;
  forEachSlice(
      [&](auto& r, const auto& x) {
        norm += subtractNorm2(numbersOf(r.elem(s.start())), a, numbersOf(x.elem(s.start())), countOn(r, s));
      },
      r, x);
  // Comes after the loop over slices, so an array of fields also needs just one global sum.
  Wren::Internal::globalSumArray(&norm, 1);
  return norm;
}

template <class Field> void advance(Field& psi, double a, Field& p, double b, const Field& r, const OrderedSubset& s)
{
  forEachSlice(
      [&](auto& psi, auto& p, const auto& r) {
        advance(numbersOf(psi.elem(s.start())), a, numbersOf(p.elem(s.start())), b, numbersOf(r.elem(s.start())),
                countOn(psi, s));
      },
      psi, p, r);
}

// The templates are defined in this source file, so a further field type has to be added to the
// list below to link.
#define INSTANTIATE(Field)                                                                                             \
  template double subtractNorm2(Field&, double, const Field&, const OrderedSubset&);                                   \
  template void advance(Field&, double, Field&, double, const Field&, const OrderedSubset&);
INSTANTIATE(LatticeFermion)
INSTANTIATE(LatticeStaggeredFermion)
INSTANTIATE(multi1d<LatticeFermion>)
#undef INSTANTIATE
} // namespace Kestrel
