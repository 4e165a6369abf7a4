/*
 * Makes solvers and propagators for staggered actions from the operators on a given state.
 * invMdagM() and mInvMdagM() hand M itself, not M^dag M, to a solver that the XML group selects.
 * For even-odd actions, qprop() instead combines M, lMdagM() and the quark mass in one fixed kind
 * of solver.
 */
#include "stagtype_fermact.h"

#include "actions/ferm/qprop/quarkprop4_s.h"
#include "actions/ferm/qprop/staggered_qprop.h"

namespace Kestrel {
using T = LatticeStaggeredFermion;

MdagMSystemSolver<T>* StaggeredTypeFermAct::invMdagM(State state, const GroupXML_t& invParam) const
{
  return createFromGroup<MdagMSystemSolverFactory<T>>(invParam, Handle<LinearOperator<T>>(linOp(state)));
}

MdagMMultiSystemSolver<T>* StaggeredTypeFermAct::mInvMdagM(State state, const GroupXML_t& invParam) const
{
  return createFromGroup<MdagMMultiSystemSolverFactory<T>>(invParam, Handle<LinearOperator<T>>(linOp(state)));
}

void StaggeredTypeFermAct::quarkProp(LatticeStaggeredPropagator& q_sol, XMLWriter& xml_out,
                                     const LatticeStaggeredPropagator& q_src, State state, const GroupXML_t& invParam,
                                     QuarkSpinType quarkSpinType, int& ncg_had) const
{
  quarkProp4(q_sol, xml_out, q_src, *this, state, invParam, quarkSpinType, ncg_had);
}

SystemSolver<T>* EvenOddStaggeredTypeFermAct::qprop(State state, const GroupXML_t& invParam) const
{
  // The group is read as conjugate-gradient parameters and no factory is asked, unlike in
  // invMdagM().
  return qprop(state, SysSolverCGParams(invParam));
}

SystemSolver<T>* EvenOddStaggeredTypeFermAct::qprop(State state, const SysSolverCGParams& invParam) const
{
  // M keeps its even-odd type here, where the factories above get it as a plain LinearOperator.
  const Handle<EvenOddLinearOperator<T>> M(linOp(state));
  return new EvenOddFermActQprop(M, Handle<StaggeredMdagM>(lMdagM(state)), getQuarkMass(), invParam);
}
} // namespace Kestrel
