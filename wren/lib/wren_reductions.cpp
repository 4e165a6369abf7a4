/*
 * Provides the memory of fields and the sums behind norms and inner products. The sums cover only
 * the numbers passed in and send no messages. Their rounding depends on the number of chains.
 */
#include "wren_reductions.h"

#include "wren_init.h"
#include "wren_stdio.h"

namespace Wren {

void* takeFieldMemory(std::size_t bytesPerSite)
{
  auto& pool = Allocator::WrenDefaultAllocator::Instance();
  try {
    return pool.allocate(Layout::sitesOnNode() * bytesPerSite);
  } catch (const std::bad_alloc&) {
    WrenIO::cerr << "Allocation failed in OLattice alloc_mem" << std::endl;
    pool.dump();
    Wren_abort(1);
  }
}

namespace Internal {

// Sums run in chains that fill the vector registers, none of which waits for its own last sum.

static WREN_INLINE double sumOfProducts(const double* x, const double* y, long n)
{
  constexpr int chains = 32;
  double chain[chains] = {};
  long i = 0;
  for (; i + chains <= n; i += chains)
    for (int c = 0; c < chains; ++c) chain[c] += x[i + c] * y[i + c];
  // Fewer numbers than chains are left, so each goes to a chain of its own.
  for (int c = 0; i < n; ++i, ++c) chain[c] += x[i] * y[i];
  for (int half = chains / 2; half > 0; half /= 2)
    for (int c = 0; c < half; ++c) chain[c] += chain[c + half];
  return chain[0];
}
// A norm loads every number once.
double dot(const double* x, const double* y, long n)
{
  return x == y ? sumOfProducts(x, x, n) : sumOfProducts(x, y, n);
}

// Gives the product of conjugated x with y, where n counts doubles, real and imaginary parts in
// turn. For x = 1 + 2i and y = 3 + 4i, re is 3 + 8 = 11 and im is 4 - 6 = -2.
Dot complexDot(const double* x, const double* y, long n)
{
  constexpr int chains = 16;
  double re[chains] = {}, im[chains] = {};
  long i = 0;
  for (; i + chains <= n; i += chains)
    for (int c = 0; c < chains; ++c) {
      re[c] += x[i + c] * y[i + c];
      // Flipping the lowest bit pairs a real part with an imaginary one. Odd chains hold the terms
      // that are subtracted at the end.
      im[c] += x[i + c] * y[i + (c ^ 1)];
    }
  for (int c = 0; i < n; ++i, ++c) {
    re[c] += x[i] * y[i];
    im[c] += x[i] * y[i ^ 1];
  }
  Dot total{0, 0};
  for (int c = 0; c < chains; c += 2) {
    total.re += re[c] + re[c + 1];
    total.im += im[c] - im[c + 1];
  }
  return total;
}

} // namespace Internal
} // namespace Wren
