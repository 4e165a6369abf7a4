/*
 * Each operator scales its tolerance, gets the sign function from a single call of eps, and
 * combines the result with psi. The Dirac and gamma5 operators share the helper apply, which also
 * handles the adjoint. The chiral one has its own formula and does not look at isign.
 */
#include "actions/ferm/linop/overlap_linop.h"

namespace Kestrel {
namespace {
bool twoPasses(const SignFunction& eps) { return eps.SolverType == OVERLAP_INNER_CG_DOUBLE_PASS; }

// The inner solve's squared residual for an operator that may err by E.
double target(const SignFunction& eps, const LatticeFermion& psi, double E)
{
  // For E = 0.5 and |psi|^2 = 1 this is 0.25 with two passes and (0.5 / 2.5)^2 = 0.04 otherwise.
  return toDouble(norm2(psi)) * std::pow(twoPasses(eps) ? E : E / (2 + E), 2);
}

// chi = a psi + b gamma5 eps psi, or its adjoint a psi + b eps gamma5 psi.
void apply(LatticeFermion& chi, double a, double b, const SignFunction& eps, const LatticeFermion& psi, PlusMinus isign,
           double rsd_sq, const char* name)
{
  // The branches below take whatever is not PLUS for the adjoint.
  if (isign != PLUS && isign != MINUS) Wren_error_exit("unknown isign value");
  LatticeFermion sign;
  const auto iterations = isign == PLUS ? eps(sign, psi, rsd_sq) : eps(sign, Gamma(15) * psi, rsd_sq);
  if (isign == PLUS)
    chi = a * psi + b * (Gamma(15) * sign);
  else
    chi = a * psi + b * sign;
  // There is no count if nothing is left to solve after the low modes, as for psi = 0.
  if (iterations)
    WrenIO::cout << "Overlap Inner Solve (" << name << "): " << *iterations << " iterations " << std::endl;
}
} // namespace

void OverlapDiracLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, Real epsilon) const
{
  apply(chi, (1 + m) / 2, (1 - m) / 2, eps, psi, isign, target(eps, psi, toDouble(epsilon) * (1 - m) / 2),
        twoPasses(eps) ? "lovlap_double_pass" : "lovlapms");
}

void Gamma5SignLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, Real epsilon) const
{
  apply(chi, 0, 1, eps, psi, isign, toDouble(epsilon * epsilon * norm2(psi)),
        twoPasses(eps) ? "lg5eps_double_pass" : "lg5eps");
}

void OverlapChiralDdagD::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus, Real epsilon) const
{
  const std::string name = twoPasses(eps) ? "lovddag_double_pass" : "lovddag";
  if (ichiral != CH_PLUS && ichiral != CH_MINUS) {
    if (eps.eigVec.size() == 0) Wren_error_exit("unsupported chirality");
    if (ichiral != CH_NONE) Wren_error_exit("ichiral is outside allowed range: %d\n", int(ichiral));
    throw "Should not use " + name + " unless the chirality is either CH_PLUS or CH_MINUS\n";
  }

  const double b = (1 - m * m) / 4;
  LatticeFermion sign;
  const auto iterations = eps(sign, psi, target(eps, psi, toDouble(epsilon) * b));
  // gamma5 + ichiral is 2 ichiral on psi's chirality and 0 on the other, so chi keeps psi's
  // chirality although sign may have both.
  chi = (1 + m * m) / 2 * psi + b * (Gamma(15) * sign + double(ichiral) * sign);
  if (iterations)
    WrenIO::cout << "Overlap Inner Solve (" << name << "(" << int(ichiral) << ")) = " << *iterations << " iterations"
                 << std::endl;
}
} // namespace Kestrel
