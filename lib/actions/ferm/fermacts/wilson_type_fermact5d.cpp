/*
 * Builds operators and solvers for fermion fields that are arrays of T, from the operators that
 * linOp and linOpPV make for a gauge state. The solver methods that take a state pass a new
 * operator through solverOf, and the factory type chosen there decides the kind of solver.
 */
#include "actions/ferm/linop/mdagm_linop.h"
#include "actions/ferm/qprop/quarkprop4.h"
#include "fermact5d.h"

namespace Kestrel {
namespace {
// The solver that an inverter's group names, which takes over the operator.
template <class SolverFactory, class T> auto* solverOf(LinearOperatorArray<T>* A, const GroupXML_t& invParam)
{
  // The handle becomes the owner, so pass a newly made operator and don't delete it. T is deduced
  // through the base class, which lets the result of lMdagM in as well.
  return createFromGroup<SolverFactory>(invParam, Handle<LinearOperatorArray<T>>(A));
}
} // namespace

template <class T, class P, class Q>
DiffLinearOperatorArray<T, P, Q>* WilsonTypeFermAct5D<T, P, Q>::lMdagM(State state) const
{
  return new DiffMdagMLinOpArray<T, P, Q>(this->linOp(state));
}

template <class T, class P, class Q>
LinOpSystemSolverArray<T>* WilsonTypeFermAct5D<T, P, Q>::invLinOp(Handle<LinearOperatorArray<T>> M,
                                                                  const GroupXML_t& invParam) const
{
  // M already has a handle, so it skips solverOf: wrapping its raw pointer again would give it a
  // second, independent owner.
  return createFromGroup<LinOpSystemSolverArrayFactory<T>>(invParam, M);
}

template <class T, class P, class Q>
LinOpSystemSolverArray<T>* WilsonTypeFermAct5D<T, P, Q>::invLinOpPV(State state, const GroupXML_t& invParam) const
{
  return solverOf<LinOpSystemSolverArrayFactory<T>>(this->linOpPV(state), invParam);
}

template <class T, class P, class Q>
MdagMSystemSolverArray<T>* WilsonTypeFermAct5D<T, P, Q>::invMdagM(State state, const GroupXML_t& invParam) const
{
  return solverOf<MdagMSystemSolverArrayFactory<T>>(this->linOp(state), invParam);
}

template <class T, class P, class Q>
MdagMSystemSolverArray<T>* WilsonTypeFermAct5D<T, P, Q>::invMdagMPV(State state, const GroupXML_t& invParam) const
{
  return solverOf<MdagMSystemSolverArrayFactory<T>>(this->linOpPV(state), invParam);
}

template <class T, class P, class Q>
MdagMMultiSystemSolverArray<T>* WilsonTypeFermAct5D<T, P, Q>::mInvMdagM(State state, const GroupXML_t& invParam) const
{
  return solverOf<MdagMMultiSystemSolverArrayFactory<T>>(lMdagM(state), invParam);
}

template <class T, class P, class Q>
MdagMMultiSystemSolverArray<T>* WilsonTypeFermAct5D<T, P, Q>::mInvMdagMPV(State state, const GroupXML_t& invParam) const
{
  // lMdagM covers linOp only, so the product for linOpPV is built here. As in mInvMdagM the
  // factory gets the product, while invMdagMPV passes the operator itself.
  return solverOf<MdagMMultiSystemSolverArrayFactory<T>>(new MdagMLinOpArray<T>(this->linOpPV(state)), invParam);
}

template <class T, class P, class Q>
void WilsonTypeFermAct5D<T, P, Q>::quarkProp(PropagatorOfFermion<T>& q_sol, XMLWriter& xml_out,
                                             const PropagatorOfFermion<T>& q_src, State state,
                                             const GroupXML_t& invParam, QuarkSpinType quarkSpinType,
                                             int& ncg_had) const
{
  // This solver works on single fields T, not on arrays, so the same quarkProp4 call serves as in
  // the action without a fifth dimension.
  const Handle<SystemSolver<T>> solver(this->qprop(state, invParam));
  quarkProp4(q_sol, xml_out, q_src, solver, quarkSpinType, ncg_had);
}

template class WilsonTypeFermAct5D<LatticeFermion>;
} // namespace Kestrel
