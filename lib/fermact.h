// Fermion actions: from a gauge field to the states, operators, solvers and quark propagators of one discretisation.
#pragma once

#include "eo_linearop.h"
#include "io/enum_io/enum_quarkspintype_io.h"
#include "io/xml_group_reader.h"
#include "state.h"
#include "syssolver.h"

namespace Kestrel {
// A field of solutions, one column for every colour and spin of the source.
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

// Every member that returns a pointer makes a new object, which the caller puts into a Handle. An inverter's group
// names the kind of solver; a kind that is not registered throws std::string.
template <class T, class P = GaugeField, class Q = GaugeField> class FermionAction
{
public:
  using State = Handle<FermState<T, P, Q>>;
  virtual ~FermionAction() = default;

  // The links with the boundary condition, smeared where the action's state is.
  virtual FermState<T, P, Q>* createState(const Q& u) const { return getCreateState()(u); }
  // For states with parameters of their own in an input; the others take no notice of it.
  virtual FermState<T, P, Q>* createState(const Q& u, XMLReader&, const std::string&) const { return createState(u); }

  virtual const FermBC<T, P, Q>& getFermBC() const { return *getCreateState().getFermBC(); } // which the creator holds
  virtual const CreateFermState<T, P, Q>& getCreateState() const = 0;

  // Of the full operator, M psi = chi on all sites.
  virtual SystemSolver<T>* qprop(State state, const GroupXML_t& invParam) const = 0;

  // The propagator of a source, column by column. The solver's log goes to xml_out, its iterations to ncg_had.
  virtual void quarkProp(PropagatorOfFermion<T>& q_sol, XMLWriter& xml_out, const PropagatorOfFermion<T>& q_src,
                         State state, const GroupXML_t& invParam, QuarkSpinType quarkSpinType, int& ncg_had) const = 0;
  // Five-dimensional actions also measure what needs the source's time slice and decay direction, if obsvP says so.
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
  // Of an operator from linOp, so that its other users share the links that it holds.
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

// Solves on the odd sites and rebuilds the even ones.
template <class T, class P = GaugeField, class Q = GaugeField>
class EvenOddPrecWilsonTypeFermAct : public WilsonTypeFermAct<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  EvenOddPrecLinearOperator<T, P, Q>* linOp(State state) const override = 0;
  SystemSolver<T>* qprop(State state, const GroupXML_t& invParam) const override;
};

// Whose even-even block does not depend on the links, and whose does.
template <class T, class P = GaugeField, class Q = GaugeField>
class EvenOddPrecConstDetWilsonTypeFermAct : public EvenOddPrecWilsonTypeFermAct<T, P, Q>
{
public:
  using typename FermionAction<T, P, Q>::State;
  EvenOddPrecConstDetLinearOperator<T, P, Q>* linOp(State state) const override = 0;
};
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

// Keyed by the "FermAct" of an action's group.
using FermionActionFactory = Factory<FermionAction<LatticeFermion>>;
using WilsonTypeFermActFactory = Factory<WilsonTypeFermAct<LatticeFermion>>;
} // namespace Kestrel
