/*
 * Solves the full five-dimensional system and measures its true residual. The qpropT methods build
 * the operator, have invLinOp make an inner solver for it, and wrap both. The plain wrapper hands
 * the source straight on, while the even-odd one folds the even source into the odd, solves there
 * and rebuilds the even sites.
 */
#include "fermact5d_qprop.h"

#include "fermact5d.h"

namespace Kestrel {
namespace {
// x = chi - x on the sites s.
template <class T> void subtractFrom(const multi1d<T>& chi, multi1d<T>& x, const OrderedSubset& s)
{
  for (int i = 0; i < x.size(); ++i) x[i][s] = chi[i] - x[i];
}
} // namespace

template <class T> SystemSolverResults_t FermAct5DQprop<T>::operator()(multi1d<T>& psi, const multi1d<T>& chi) const
{
  if (psi.size() != size() || chi.size() != size()) Wren_error_exit("FA5DQprop: sizes wrong");
  SystemSolverResults_t result = (*invM)(psi, chi);
  multi1d<T> r(size());
  (*M)(r, psi, PLUS);
  subtractFrom(chi, r, all);
  // Replaces whatever the inner solver reported; n_count is left as it was.
  result.resid = sqrt(norm2(r));
  return result;
}

template <class T, class P, class Q>
SystemSolverResults_t PrecFermAct5DQprop<T, P, Q>::operator()(multi1d<T>& psi, const multi1d<T>& chi) const
{
  if (psi.size() != size() || chi.size() != size()) Wren_error_exit("PrecFA5DQprop: sizes wrong");

  // The odd source, chi_o - D_oe A_ee^-1 chi_e.
  multi1d<T> tmp(size()), source(size());
  M->evenEvenInvLinOp(tmp, chi, PLUS);
  // Even sites where the boundary condition holds fermions at zero must not hop into the odd
  // source.
  M->getFermBC().modifyF(tmp, rb[0]);
  M->oddEvenLinOp(source, tmp, PLUS);
  subtractFrom(chi, source, rb[1]);
  M->getFermBC().modifyF(source, rb[1]);
  // Just the odd half of source is defined here, and the even half of psi is overwritten below.
  SystemSolverResults_t result = (*invM)(psi, source);

  // psi_e = A_ee^-1 (chi_e - D_eo psi_o), where the boundary condition leaves fermions.
  M->evenOddLinOp(tmp, psi, PLUS);
  subtractFrom(chi, tmp, rb[0]);
  M->evenEvenInvLinOp(psi, tmp, PLUS);
  M->getFermBC().modifyF(psi);

  // The inner solver saw the odd system, so the residual is taken anew with the whole operator.
  M->unprecLinOp(tmp, psi, PLUS);
  subtractFrom(chi, tmp, all);
  result.resid = sqrt(norm2(tmp));
  return result;
}

template <class T, class P, class Q>
SystemSolverArray<T>* FermAct5D<T, P, Q>::qpropT(State state, const GroupXML_t& invParam) const
{
  const Handle<LinearOperatorArray<T>> M(linOp(state));
  return new FermAct5DQprop<T>(M, Handle<SystemSolverArray<T>>(invLinOp(M, invParam)));
}

template <class T, class P, class Q>
SystemSolverArray<T>* EvenOddPrecWilsonTypeFermAct5D<T, P, Q>::qpropT(State state, const GroupXML_t& invParam) const
{
  const Handle<EvenOddPrecLinearOperatorArray<T, P, Q>> M(linOp(state));
  return new PrecFermAct5DQprop<T, P, Q>(M, Handle<SystemSolverArray<T>>(this->invLinOp(M, invParam)));
}

template class FermAct5DQprop<LatticeFermion>;
template class PrecFermAct5DQprop<LatticeFermion>;
template class FermAct5D<LatticeFermion>;
template class EvenOddPrecWilsonTypeFermAct5D<LatticeFermion>;
} // namespace Kestrel
