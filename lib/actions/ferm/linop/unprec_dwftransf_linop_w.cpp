/*
 * Applies the transfer-matrix kernel, or M^dag M for it, with one conjugate gradient solve per
 * application. create has to come first, since it builds D_W and the denominator Den that shares
 * it. Both operators prepare a right-hand side and leave the solve and the last D_W to
 * solveAndMultiply.
 */
#include "unprec_dwftransf_linop_w.h"

#include "actions/ferm/invert/invcg2.h"
#include "wilson_linop.h"

namespace Kestrel {
void UnprecDWFTransfDenLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  (*D_W)(chi, psi, isign);
  chi = b5_minus_c5 * chi + 2.0 * psi;
}

void UnprecDWFTransfLinOpBase::create(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& b5,
                                      const Real& c5, const SysSolverCGParams& invParam)
{
  WrenIO::cout << "Creating " << name() << " with "
               << " b5=" << b5 << " c5=" << c5 << " Mass=" << Mass << " RsdCG=" << invParam.RsdCG << std::endl;
  b5_plus_c5 = b5 + c5;
  this->invParam = invParam;
  D_W = Handle<LinearOperator<LatticeFermion>>(new UnprecWilsonLinOp(state, Mass));
  Den = Handle<LinearOperator<LatticeFermion>>(new UnprecDWFTransfDenLinOp(b5 - c5, D_W));
  fbc = state->getFermBC();
}

// x is a copy that the solver may overwrite, so a caller can pass one field as both rhs and x.
void UnprecDWFTransfLinOpBase::solveAndMultiply(LatticeFermion& chi, const LatticeFermion& rhs, LatticeFermion x) const
{
  const int n_count = InvCG2(*Den, rhs, x, invParam.RsdCG, invParam.MaxCG).n_count;
  (*D_W)(chi, x, PLUS);
  chi *= b5_plus_c5;
  WrenIO::cout << name() << ": ncount= " << n_count << std::endl;
}

void UnprecDWFTransfLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  if (isign != PLUS && isign != MINUS) abortRun("Bad option " + std::to_string(isign));
  const auto G = Gamma(isign == PLUS ? 0 : 15); // M^dag = gamma5 M gamma5
  // Den^-1 = (Den^dag Den)^-1 Den^dag, so the right-hand side is Den^dag x, and x itself is the
  // first guess.
  const LatticeFermion x = G * psi;
  LatticeFermion tmp;
  (*Den)(chi, x, MINUS);
  solveAndMultiply(tmp, chi, x);
  chi = G * tmp;
}

void UnprecDWFTransfMdagMLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus) const
{
  LatticeFermion tmp;
  (*D_W)(tmp, psi, PLUS);
  chi = Gamma(15) * tmp;
  solveAndMultiply(tmp, chi, chi);
  // solveAndMultiply has put in one factor b5 + c5; this is the second.
  chi = b5_plus_c5 * (Gamma(15) * tmp);
}
} // namespace Kestrel
