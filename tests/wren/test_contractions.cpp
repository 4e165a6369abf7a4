// Colour contractions in SU(3), and formulas that change one of their own operands.
#include "formulas.h"

namespace formulas {
namespace {

// Two orthonormal rows and the conjugate of their cross product.
LatticeColorMatrix specialUnitary(LatticeColorMatrix u)
{
  using C = std::complex<double>;
  // u was passed by value, so the caller's field stays as it is.
  for (int i = 0; i < Layout::sitesOnNode(); ++i) {
    // Views the site's matrix as plain rows of complex doubles, which requires double precision
    // and storage by rows without gaps.
    C(&m)[3][3] = reinterpret_cast<C(&)[3][3]>(u.elem(i));
    for (int r = 0; r < 2; ++r) {
      C overlap = 0;
      for (int k = 0; k < 3; ++k) overlap += std::conj(m[0][k]) * m[1][k];
      // Row 0 skips this step and is only normalised. Its length must be 1 before row 1 is
      // projected, because the overlap is not divided by it.
      for (int k = 0; k < 3 && r; ++k) m[1][k] -= overlap * m[0][k];
      double size = 0;
      for (const C& z : m[r]) size += std::norm(z);
      for (C& z : m[r]) z /= std::sqrt(size);
    }
    // This choice of the third row makes the determinant 1, which the identities below need.
    for (int k = 0; k < 3; ++k)
      m[2][k] = std::conj(m[0][(k + 1) % 3] * m[1][(k + 2) % 3] - m[0][(k + 2) % 3] * m[1][(k + 1) % 3]);
  }
  return u;
}

template <class A, class B> void expectEqual(const A& a, const B& b)
{
  // Squared norms are compared, so 1e-26 means a relative error of about 1e-13. The strict
  // comparison fails if b is zero.
  EXPECT_LT(toDouble(norm2(a - b)), 1e-26 * toDouble(norm2(b)));
}

class Contractions : public Formulas
{
};

TEST_F(Contractions, InSU3)
{
  const auto& [FORMULA_OPERANDS] = fields();
  const LatticeColorMatrix U = specialUnitary(u);
  // For a unitary matrix of determinant 1 the cofactors are the conjugated entries. Each appears
  // twice in the double epsilon sum, hence the 2.
  expectEqual(quarkContractXX(U, U), 2 * adj(U));
  // Equals 6 times the determinant, one for each permutation of the colours.
  expectEqual(colorContract(U, U, U), LatticeComplex(Real(6)));

  // Three quarks in another gauge are the same singlet; a diquark turns like an antiquark.
  expectEqual(colorContract(U * f, U * e, U * peekSpin(psi, 0)), colorContract(f, e, peekSpin(psi, 0)));
  expectEqual(quarkContract12(U * p, U * q), quarkContract12(p, q) * adj(U));
  expectEqual(quarkContract13(U * p, U * q), quarkContract13(p, q) * adj(U));
  expectEqual(quarkContract14(p * U, q * U), adj(U) * quarkContract14(p, q));
  expectEqual(quarkContract24(U * p, U * q), quarkContract24(p, q) * adj(U));
}

TEST_F(Contractions, ADiquarkAndAQuarkAreThreeQuarks)
{
  const auto& [FORMULA_OPERANDS] = fields();
  // quarkContract13 sums over the first spin index of both quarks; the loop below does the same
  // sum by hand with the open spins 1 and 2.
  const LatticePropagator diquark = quarkContract13(p, q);
  LatticeComplex baryon = zero;
  for (int spin = 0; spin < 4; ++spin)
    baryon += colorContract(peekSpin(p, spin, 1), peekSpin(q, spin, 2), peekSpin(r, 3, 0));
  expectEqual(traceColor(peekSpin(diquark, 1, 2) * peekSpin(r, 3, 0)), baryon);
}

TEST_F(Contractions, TheTargetMayBeAnOperand)
{
  const auto& [FORMULA_OPERANDS] = fields();
  // Each copy is both read and overwritten, while p stays untouched to give the expected result.
  LatticePropagator turned = p, joined = p, subtracted = p;
  turned = transpose(turned);
  expectEqual(turned, transpose(p));
  joined = quarkContract14(joined, q) + joined * q;
  expectEqual(joined, quarkContract14(p, q) + p * q);
  // The adjoint reads other components of the same site, so writing early would spoil the later
  // ones.
  subtracted -= Gamma(5) * adj(subtracted) * Gamma(5);
  expectEqual(subtracted, p - Gamma(5) * adj(p) * Gamma(5));
  LatticeColorMatrix links = u;
  // Clearing one subset and adding u back restores links to u, so the product that follows must
  // equal v * u.
  links[mcb[5]] = zero;
  links[mcb[5]] += u;
  links = v * links;
  expectEqual(links, v * u);
}

} // namespace
} // namespace formulas
