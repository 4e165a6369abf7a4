// Propagators as the kernels of three-point functions keep them: by the colour of their sink first. A link then mixes
// three long rows, and all products fill the vector registers.
#pragma once

#include "util/gauge/neighbors.h"

#include <optional>

namespace Kestrel {
inline constexpr int numGammas = 16;

using QuarkRows = PColorVector<PSpinMatrix<PColorVector<RComplex<double>, Nc>, Ns>, Nc>; // [a](s, t)[b] is (s, t)(a, b)
using LatticeQuarkRows = OLattice<QuarkRows>;

LatticeQuarkRows byColorRows(const LatticePropagator& F);

// A propagator F as it is stored, or F carried over one link: link(x) F(x + isign mu). at() computes the latter site by
// site. Keeps pointers to the fields that it is made from.
class CarriedQuark
{
public:
  explicit CarriedQuark(const LatticeQuarkRows& F) : F(&F) {}
  CarriedQuark(const LatticeColorMatrix& link, const LatticeQuarkRows& F, int isign, int mu); // collective

  // Returns the propagator at site i. If it must be multiplied by a link first, scratch takes the product.
  const QuarkRows& at(int i, QuarkRows& scratch) const;

private:
  const LatticeQuarkRows* F;
  const LatticeColorMatrix* link = nullptr;
  std::optional<Neighbors<FieldLeaf<QuarkRows>>> from;
};

// Currents are tr[B^+ Gamma(n) F Gamma(g)] = gammaTrace(n, openSpins(withSourceGamma(B, g), F)): Gamma(g) goes into B
// once, and one spin matrix serves all sixteen n.

// B Gamma(g)^+ for a propagator B.
LatticeQuarkRows withSourceGamma(const LatticePropagator& B, int g);

// traceColor(F B^+) at one site, with the spins left open: 4608 flops.
SpinMatrixOf<double> openSpins(const QuarkRows& B, const QuarkRows& F);

// trace(Gamma(n) M)
WREN_INLINE RComplex<double> gammaTrace(int n, const SpinMatrixOf<double>& M)
{
  const GammaMatrix& gamma = gammaMatrices[n];
  const auto term = [&](int s) { return timesPowerOfI(gamma.power[s], M.elem(gamma.column[s], s).elem()); };
  return term(0) + term(1) + term(2) + term(3);
}
} // namespace Kestrel
