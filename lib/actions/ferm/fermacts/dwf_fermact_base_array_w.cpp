/*
 * Builds what a domain-wall action derives from its five-dimensional operators: the effective
 * four-dimensional operator, the solver for propagators and the propagator with its correlators.
 * Derived classes supply the operators through linOpAt and unprecLinOp, which take the quark mass
 * as an argument. So one action can make an operator at its own mass and a partner at mass 1 on
 * the same state, and linOp4D and qprop combine such pairs.
 */
#include "dwf_fermact_base_array_w.h"

#include "actions/ferm/linop/dwf4d_linop_w.h"
#include "actions/ferm/linop/lDeltaLs_w.h"
#include "actions/ferm/qprop/dwf_fermact_qprop_array_w.h"
#include "actions/ferm/qprop/dwf_quarkprop4_w.h"

namespace Kestrel {
namespace {
template <class LinOp> constexpr bool isEvenOdd = std::is_same_v<LinOp, EvenOddPrecDWLikeLinOpBaseArray>;
}

template <class Base, class LinOp>
LinearOperatorArray<LatticeFermion>* DWFermActBase<Base, LinOp>::hermitianLinOp(State) const
{
  // There is no return statement, so this relies on abortRun not coming back.
  abortRun(isEvenOdd<LinOp> ? "EvenOddPrecDWFermActBaseArray::hermitianLinOp not implemented"
                            : "UnprecDWFermActBaseArray::gamma5HermLinOp not implemented");
}

template <class Base, class LinOp>
LinearOperator<LatticeFermion>* DWFermActBase<Base, LinOp>::linOp4D(State state, const Real& m_q,
                                                                    const GroupXML_t& invParam) const
{
  // PV is the same operator at quark mass 1, as in linOpPV. Both are made from one state, so they
  // see the same links.
  const Handle<LinOp> D(linOpAt(state, m_q)), PV(linOpAt(state, 1));
  using LinOp4D = std::conditional_t<isEvenOdd<LinOp>, UnprecPPDWF4DLinOp, UnprecDWF4DLinOp>;
  return new LinOp4D(D, PV, SysSolverCGParams(invParam));
}

template <class Base, class LinOp>
LinearOperator<LatticeFermion>* DWFermActBase<Base, LinOp>::DeltaLs(State state, const GroupXML_t& invParam) const
{
  // The quark mass here is 0, whatever mass the action has.
  return new lDeltaLs(Handle<LinearOperator<LatticeFermion>>(linOp4D(state, 0, invParam)));
}

template <class Base, class LinOp>
void DWFermActBase<Base, LinOp>::Dminus(LatticeFermion& chi, const LatticeFermion& psi, State state, PlusMinus isign,
                                        int s) const
{
  // The operator has the action's own mass and lives only until the end of this statement.
  Handle<LinOp>(linOp(state))->Dminus(chi, psi, isign, s);
}

template <class Base, class LinOp>
SystemSolver<LatticeFermion>* DWFermActBase<Base, LinOp>::qprop(State state, const GroupXML_t& invParam) const
{
  const Real m_q = this->getQuarkMass();
  // The test comes before any solver or operator is built. It catches exactly 1: a mass of 0.99
  // passes and leads to a division by 0.01.
  if (toDouble(m_q) == 1) abortRun("DWFQprop: the propagator is divided by 1 - Mass, and Mass is 1");
  const Handle<SystemSolverArray<LatticeFermion>> invM(this->qpropT(state, invParam));
  // The solver above may work on an even-odd preconditioned system, but M and PV are the
  // unpreconditioned operators for either kind of action.
  const Handle<LinearOperatorArray<LatticeFermion>> M(unprecLinOp(state, m_q)), PV(unprecLinOp(state, 1));
  return new DWFQprop(invM, M, PV, m_q);
}

template <class Base, class LinOp>
void DWFermActBase<Base, LinOp>::quarkProp(LatticePropagator& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src,
                                           int t_src, int j_decay, State state, const GroupXML_t& invParam,
                                           QuarkSpinType quarkSpinType, bool obsvP, int& ncg_had) const
{
  // The overload without observables handles every case in which no correlators are wanted or
  // possible. For example, a source with only half of its spins goes this way even if obsvP is
  // set.
  if (!obsvP || quarkSpinType != QUARK_SPIN_TYPE_FULL || observables() == Observables::none)
    quarkProp(q_sol, xml_out, q_src, state, invParam, quarkSpinType, ncg_had);
  else if (observables() == Observables::midpoint)
    nef_quarkProp4(q_sol, xml_out, q_src, t_src, j_decay, *this, state, invParam, ncg_had);
  else
    dwf_quarkProp4(q_sol, xml_out, q_src, t_src, j_decay,
                   Handle<SystemSolverArray<LatticeFermion>>(this->qpropT(state, invParam)), state,
                   this->getQuarkMass(), ncg_had);
}

// The member functions are defined in this source file, so other files can link only to the
// instances made here. A further pair of Base and LinOp needs its own line.
template class DWFermActBase<UnprecWilsonTypeFermAct5D<LatticeFermion>, UnprecDWLikeLinOpBaseArray>;
template class DWFermActBase<EvenOddPrecConstDetWilsonTypeFermAct5D<LatticeFermion>, EvenOddPrecDWLikeLinOpBaseArray>;
} // namespace Kestrel
