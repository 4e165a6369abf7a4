// Fermion actions: from a gauge field to the states, operators, solvers and quark propagators of one discretisation.
#pragma once

#include "eo_linearop.h"
#include "io/enum_io/enum_quarkspintype_io.h"
#include "io/xml_group_reader.h"
#include "state.h"
#include "syssolver.h"

namespace Kestrel {
// The propagator that belongs to a fermion type T: it has one column for every colour and spin of the source.
template <class T> struct PropagatorType
{
};
template <> struct PropagatorType<LatticeFermion>
{
  using Type_t = LatticePropagator;
};
template <> struct PropagatorType<LatticeStaggeredFermion>
{
  using Type_t = LatticeStaggeredPropagator;
};
template <class T> using PropagatorOfFermion = typename PropagatorType<T>::Type_t;

// A fermion action: makes the states, operators and solvers of one lattice discretisation, each as a new object that
// the caller owns. invParam gives a solver's kind and parameters; an unknown kind throws std::string.
template <class T, class P = GaugeField, class Q = GaugeField> class FermionAction
{
public:
  using State = Handle<FermState<T, P, Q>>;
  virtual ~FermionAction() = default;

  // Makes the links for the operators: a copy of u with the boundary condition, smeared if the action asks.
  virtual FermState<T, P, Q>* createState(const Q& u) const { return getCreateState()(u); }
  // Makes a state with parameters that the input gives for it. Only overlap actions use them.
  virtual FermState<T, P, Q>* createState(const Q& u, XMLReader&, const std::string&) const { return createState(u); }

  virtual const FermBC<T, P, Q>& getFermBC() const { return *getCreateState().getFermBC(); } // owned by the creator
  virtual const CreateFermState<T, P, Q>& getCreateState() const = 0;

  // Makes the solver for quark propagators, on all sites even if linOp works on one checkerboard: M psi = chi. For
  // domain-wall and overlap quarks of mass m it gives psi = (D^-1 - 1) chi / (1 - m), with their four-dimensional
  // operator D.
  virtual SystemSolver<T>* qprop(State state, const GroupXML_t& invParam) const = 0;

  // Solves for the propagator q_sol of the source q_src. The solver's log goes to xml_out, the number of its iterations
  // to ncg_had.
  virtual void quarkProp(PropagatorOfFermion<T>& q_sol, XMLWriter& xml_out, const PropagatorOfFermion<T>& q_src,
                         State state, const GroupXML_t& invParam, QuarkSpinType quarkSpinType, int& ncg_had) const = 0;
  // Solves for the propagator q_sol of the source q_src, which lies on time slice t_src of direction j_decay. If obsvP
  // is true, domain-wall actions also measure correlators that need the fifth dimension.
  virtual void quarkProp(PropagatorOfFermion<T>& q_sol, XMLWriter& xml_out, const PropagatorOfFermion<T>& q_src,
                         [[maybe_unused]] int t_src, [[maybe_unused]] int j_decay, State state,
                         const GroupXML_t& invParam, QuarkSpinType quarkSpinType, [[maybe_unused]] bool obsvP,
                         int& ncg_had) const
  {
    quarkProp(q_sol, xml_out, q_src, state, invParam, quarkSpinType, ncg_had);
  }
};

template <class T, class P = GaugeField, class Q = GaugeField> class FermAct4D : public FermionAction<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;

  virtual DiffLinearOperator<T, P, Q>* linOp(State state) const = 0;  // M
  virtual DiffLinearOperator<T, P, Q>* lMdagM(State state) const = 0; // M^dag M

  LinOpSystemSolver<T>* invLinOp(State state, const GroupXML_t& invParam) const
  {
    return invLinOp(Handle<LinearOperator<T>>(linOp(state)), invParam);
  }
  // Makes the solver of M psi = chi for an operator M that the caller got from linOp.
  virtual LinOpSystemSolver<T>* invLinOp(Handle<LinearOperator<T>> M, const GroupXML_t& invParam) const;
  virtual MdagMSystemSolver<T>* invMdagM(State state, const GroupXML_t& invParam) const = 0;
  virtual MdagMMultiSystemSolver<T>* mInvMdagM(State state, const GroupXML_t& invParam) const = 0;

  SystemSolver<T>* qprop(State state, const GroupXML_t& invParam) const override;
};

template <class T, class P = GaugeField, class Q = GaugeField> class DiffFermAct4D : public FermAct4D<T, P, Q>
{
};

template <class T, class P = GaugeField, class Q = GaugeField> class WilsonTypeFermAct : public DiffFermAct4D<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  using FermionAction<T, P, Q>::quarkProp;

  virtual LinearOperator<T>* hermitianLinOp(State state) const = 0; // a Hermitian form of M

  DiffLinearOperator<T, P, Q>* lMdagM(State state) const override;
  MdagMSystemSolver<T>* invMdagM(State state, const GroupXML_t& invParam) const override;
  MdagMMultiSystemSolver<T>* mInvMdagM(State state, const GroupXML_t& invParam) const override;
  void quarkProp(PropagatorOfFermion<T>& q_sol, XMLWriter& xml_out, const PropagatorOfFermion<T>& q_src, State state,
                 const GroupXML_t& invParam, QuarkSpinType quarkSpinType, int& ncg_had) const override;
};

template <class T, class P = GaugeField, class Q = GaugeField>
class UnprecWilsonTypeFermAct : public WilsonTypeFermAct<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  UnprecLinearOperator<T, P, Q>* linOp(State state) const override = 0;
};

// An action of Wilson type that solves on the odd sites and rebuilds the even ones.
template <class T, class P = GaugeField, class Q = GaugeField>
class EvenOddPrecWilsonTypeFermAct : public WilsonTypeFermAct<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  EvenOddPrecLinearOperator<T, P, Q>* linOp(State state) const override = 0;
  SystemSolver<T>* qprop(State state, const GroupXML_t& invParam) const override;
};

// An even-odd preconditioned action of Wilson type whose even-even block does not depend on the links.
template <class T, class P = GaugeField, class Q = GaugeField>
class EvenOddPrecConstDetWilsonTypeFermAct : public EvenOddPrecWilsonTypeFermAct<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  EvenOddPrecConstDetLinearOperator<T, P, Q>* linOp(State state) const override = 0;
};

// An even-odd preconditioned action of Wilson type whose even-even block depends on the links, as the clover term does.
template <class T, class P = GaugeField, class Q = GaugeField>
class EvenOddPrecLogDetWilsonTypeFermAct : public EvenOddPrecWilsonTypeFermAct<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  EvenOddPrecLogDetLinearOperator<T, P, Q>* linOp(State state) const override = 0;
};

template <class T, class P = GaugeField, class Q = GaugeField>
class PolyWilsonTypeFermAct : public WilsonTypeFermAct<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  virtual DiffLinearOperator<T, P, Q>* polyPrecLinOp(State state) const = 0;
  virtual PolyLinearOperator<T, P, Q>* polyLinOp(State state) const = 0;
  virtual PolyPrecSystemSolver<T>* invPolyPrec(State state, const GroupXML_t& invParam) const = 0;
};

// Makes a fermion action by its name, the input's "FermAct".
using FermionActionFactory = Factory<FermionAction<LatticeFermion>>;
using WilsonTypeFermActFactory = Factory<WilsonTypeFermAct<LatticeFermion>>;
} // namespace Kestrel
