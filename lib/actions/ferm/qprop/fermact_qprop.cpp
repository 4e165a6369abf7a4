#include "fermact_qprop.h"

#include "fermact.h"

namespace Kestrel {
template <class T> SystemSolverResults_t FermActQprop<T>::operator()(T& psi, const T& chi) const
{
  SystemSolverResults_t result = (*invM)(psi, chi);
  T r;
  (*M)(r, psi, PLUS);
  r -= chi;
  result.resid = sqrt(norm2(r));
  return result;
}

template <class T, class P, class Q>
SystemSolverResults_t PrecFermActQprop<T, P, Q>::operator()(T& psi, const T& chi) const
{
  // The odd source, chi_o - D_oe A_ee^-1 chi_e.
  T tmp, source;
  M->evenEvenInvLinOp(tmp, chi, PLUS);
  M->oddEvenLinOp(source, tmp, PLUS);
  source[rb[1]] = chi - source;
  M->getFermBC().modifyF(source, rb[1]);
  SystemSolverResults_t result = (*invM)(psi, source);

  // psi_e = A_ee^-1 (chi_e - D_eo psi_o), where the boundary condition leaves fermions.
  M->evenOddLinOp(tmp, psi, PLUS);
  tmp[rb[0]] = chi - tmp;
  M->evenEvenInvLinOp(psi, tmp, PLUS);
  M->getFermBC().modifyF(psi);

  T r;
  M->unprecLinOp(r, psi, PLUS);
  r -= chi;
  result.resid = sqrt(norm2(r));
  return result;
}

template <class T, class P, class Q>
LinOpSystemSolver<T>* FermAct4D<T, P, Q>::invLinOp(Handle<LinearOperator<T>> M, const GroupXML_t& invParam) const
{
  return createFromGroup<LinOpSystemSolverFactory<T>>(invParam, M);
}

template <class T, class P, class Q>
SystemSolver<T>* FermAct4D<T, P, Q>::qprop(State state, const GroupXML_t& invParam) const
{
  const Handle<LinearOperator<T>> M(linOp(state));
  return new FermActQprop<T>(M, Handle<SystemSolver<T>>(invLinOp(M, invParam)));
}

template <class T, class P, class Q>
SystemSolver<T>* EvenOddPrecWilsonTypeFermAct<T, P, Q>::qprop(State state, const GroupXML_t& invParam) const
{
  const Handle<EvenOddPrecLinearOperator<T, P, Q>> M(linOp(state));
  return new PrecFermActQprop<T, P, Q>(M, Handle<LinOpSystemSolver<T>>(this->invLinOp(M, invParam)));
}

template class FermActQprop<LatticeFermion>;
template class FermActQprop<LatticeStaggeredFermion>;
template class PrecFermActQprop<LatticeFermion>;
template class FermAct4D<LatticeFermion>;
template class FermAct4D<LatticeStaggeredFermion>;
template class EvenOddPrecWilsonTypeFermAct<LatticeFermion>;
} // namespace Kestrel
