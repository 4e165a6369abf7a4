/*
 * Serves a fermion action by building its solvers from the linear operator M of a gauge state. The
 * XML group picks the solver through a factory, and quarkProp hands the solver from qprop to
 * quarkProp4.
 */
#include "actions/ferm/linop/mdagm_linop.h"
#include "actions/ferm/qprop/quarkprop4.h"
#include "fermact.h"

namespace Kestrel {
template <class T, class P, class Q> DiffLinearOperator<T, P, Q>* WilsonTypeFermAct<T, P, Q>::lMdagM(State state) const
{
  return new DiffMdagMLinOp<T, P, Q>(this->linOp(state));
}

template <class T, class P, class Q>
MdagMSystemSolver<T>* WilsonTypeFermAct<T, P, Q>::invMdagM(State state, const GroupXML_t& invParam) const
{
  // The factory gets M itself here, while mInvMdagM gives its factory the product from lMdagM.
  return createFromGroup<MdagMSystemSolverFactory<T>>(invParam, Handle<LinearOperator<T>>(this->linOp(state)));
}

template <class T, class P, class Q>
MdagMMultiSystemSolver<T>* WilsonTypeFermAct<T, P, Q>::mInvMdagM(State state, const GroupXML_t& invParam) const
{
  return createFromGroup<MdagMMultiSystemSolverFactory<T>>(invParam, Handle<LinearOperator<T>>(lMdagM(state)));
}

template <class T, class P, class Q>
void WilsonTypeFermAct<T, P, Q>::quarkProp(PropagatorOfFermion<T>& q_sol, XMLWriter& xml_out,
                                           const PropagatorOfFermion<T>& q_src, State state, const GroupXML_t& invParam,
                                           QuarkSpinType quarkSpinType, int& ncg_had) const
{
  const Handle<SystemSolver<T>> solver(this->qprop(state, invParam));
  quarkProp4(q_sol, xml_out, q_src, solver, quarkSpinType, ncg_had);
}

// The template bodies are in this source file, so another fermion type needs its own instantiation
// here. P and Q come from the class's default arguments.
template class WilsonTypeFermAct<LatticeFermion>;
} // namespace Kestrel
