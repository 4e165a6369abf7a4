// Five-dimensional fermion actions: their operators and solvers work on arrays of size() fermions.
#pragma once

#include "fermact.h"

namespace Kestrel {
// A five-dimensional fermion action: makes its operators and solvers, each as a new object that the caller owns.
template <class T, class P = GaugeField, class Q = GaugeField> class FermAct5D : public FermionAction<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;

  virtual Real getQuarkMass() const = 0;
  virtual int size() const = 0; // the extent of the fifth dimension

  virtual DiffLinearOperatorArray<T, P, Q>* linOp(State state) const = 0;   // M
  virtual DiffLinearOperatorArray<T, P, Q>* lMdagM(State state) const = 0;  // M^dag M
  virtual DiffLinearOperatorArray<T, P, Q>* linOpPV(State state) const = 0; // PV, the Pauli-Villars operator

  LinOpSystemSolverArray<T>* invLinOp(State state, const GroupXML_t& invParam) const
  {
    return invLinOp(Handle<LinearOperatorArray<T>>(linOp(state)), invParam);
  }
  // Makes the solver of M psi = chi for an operator M that the caller got from linOp.
  virtual LinOpSystemSolverArray<T>* invLinOp(Handle<LinearOperatorArray<T>> M, const GroupXML_t& invParam) const = 0;
  virtual MdagMSystemSolverArray<T>* invMdagM(State state, const GroupXML_t& invParam) const = 0;
  virtual LinOpSystemSolverArray<T>* invLinOpPV(State state, const GroupXML_t& invParam) const = 0;
  virtual MdagMSystemSolverArray<T>* invMdagMPV(State state, const GroupXML_t& invParam) const = 0;
  virtual MdagMMultiSystemSolverArray<T>* mInvMdagM(State state, const GroupXML_t& invParam) const = 0;
  virtual MdagMMultiSystemSolverArray<T>* mInvMdagMPV(State state, const GroupXML_t& invParam) const = 0;

  // Makes the solver of the full five-dimensional operator: M psi = chi on all sites. Quark propagators come from
  // qprop, whose fields are four-dimensional.
  virtual SystemSolverArray<T>* qpropT(State state, const GroupXML_t& invParam) const;
};

template <class T, class P = GaugeField, class Q = GaugeField> class DiffFermAct5D : public FermAct5D<T, P, Q>
{
};

template <class T, class P = GaugeField, class Q = GaugeField> class WilsonTypeFermAct5D : public DiffFermAct5D<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  using FermionAction<T, P, Q>::quarkProp;
  using FermAct5D<T, P, Q>::invLinOp;

  virtual LinearOperatorArray<T>* hermitianLinOp(State state) const = 0; // a Hermitian form of M
  // The four-dimensional operator, of quark mass m_q, that the five-dimensional action stands for.
  virtual LinearOperator<T>* linOp4D(State state, const Real& m_q, const GroupXML_t& invParam) const = 0;
  // (1 - eps^2) / 4, where eps is the action's approximate sign function: how far it breaks chiral symmetry.
  virtual LinearOperator<T>* DeltaLs(State state, const GroupXML_t& invParam) const = 0;

  DiffLinearOperatorArray<T, P, Q>* lMdagM(State state) const override;
  LinOpSystemSolverArray<T>* invLinOp(Handle<LinearOperatorArray<T>> M, const GroupXML_t& invParam) const override;
  MdagMSystemSolverArray<T>* invMdagM(State state, const GroupXML_t& invParam) const override;
  LinOpSystemSolverArray<T>* invLinOpPV(State state, const GroupXML_t& invParam) const override;
  MdagMSystemSolverArray<T>* invMdagMPV(State state, const GroupXML_t& invParam) const override;
  MdagMMultiSystemSolverArray<T>* mInvMdagM(State state, const GroupXML_t& invParam) const override;
  MdagMMultiSystemSolverArray<T>* mInvMdagMPV(State state, const GroupXML_t& invParam) const override;
  void quarkProp(PropagatorOfFermion<T>& q_sol, XMLWriter& xml_out, const PropagatorOfFermion<T>& q_src, State state,
                 const GroupXML_t& invParam, QuarkSpinType quarkSpinType, int& ncg_had) const override;
};

template <class T, class P = GaugeField, class Q = GaugeField>
class UnprecWilsonTypeFermAct5D : public WilsonTypeFermAct5D<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  UnprecLinearOperatorArray<T, P, Q>* linOp(State state) const override = 0;
};

// A five-dimensional action of Wilson type that solves on the odd sites and rebuilds the even ones.
template <class T, class P = GaugeField, class Q = GaugeField>
class EvenOddPrecWilsonTypeFermAct5D : public WilsonTypeFermAct5D<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  EvenOddPrecLinearOperatorArray<T, P, Q>* linOp(State state) const override = 0;
  SystemSolverArray<T>* qpropT(State state, const GroupXML_t& invParam) const override;
};

// An even-odd preconditioned five-dimensional action whose even-even block does not depend on the links.
template <class T, class P = GaugeField, class Q = GaugeField>
class EvenOddPrecConstDetWilsonTypeFermAct5D : public EvenOddPrecWilsonTypeFermAct5D<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  EvenOddPrecConstDetLinearOperatorArray<T, P, Q>* linOp(State state) const override = 0;
};

// Makes a five-dimensional fermion action by its name, the input's "FermAct".
using WilsonTypeFermAct5DFactory = Factory<WilsonTypeFermAct5D<LatticeFermion>>;
} // namespace Kestrel
