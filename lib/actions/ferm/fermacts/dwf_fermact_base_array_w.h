// What all domain-wall actions have in common: everything follows from their operators at a given quark mass.
#pragma once

#include "actions/ferm/linop/dwf_linop_array_w.h"
#include "fermact_env.h"

namespace Kestrel {
// What domain-wall actions share. Base is the interface of such an action, LinOp the operator with which it solves.
template <class Base, class LinOp> class DWFermActBase : public Base
{
public:
  using State = Handle<FermState<LatticeFermion>>;
  using Base::quarkProp;

  virtual UnprecDWLikeLinOpBaseArray* unprecLinOp(State state, const Real& m_q) const = 0;
  LinOp* linOp(State state) const override { return linOpAt(state, this->getQuarkMass()); }
  LinOp* linOpPV(State state) const override { return linOpAt(state, 1); }
  LinearOperatorArray<LatticeFermion>* hermitianLinOp(State) const override; // ends the run

  // Makes the effective four-dimensional operator with quark mass m_q. It solves by conjugate gradient, whatever solver
  // invParam names, and takes RsdCG and MaxCG from there.
  LinearOperator<LatticeFermion>* linOp4D(State state, const Real& m_q, const GroupXML_t& invParam) const override;
  // Makes the operator that measures how far the domain wall's sign function is from squaring to one.
  LinearOperator<LatticeFermion>* DeltaLs(State state, const GroupXML_t& invParam) const override;

  // chi = (1 - c5[s] D_W) psi, or the adjoint, with the Wilson operator D_W of the domain wall. Every call makes a new
  // operator: for many calls, keep one from linOp() and use its Dminus. For Shamir's action the run ends.
  void Dminus(LatticeFermion& chi, const LatticeFermion& psi, State state, PlusMinus isign, int s) const;

  SystemSolver<LatticeFermion>* qprop(State state, const GroupXML_t& invParam) const override;
  void quarkProp(LatticePropagator& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src, int t_src, int j_decay,
                 State state, const GroupXML_t& invParam, QuarkSpinType quarkSpinType, bool obsvP,
                 int& ncg_had) const override;

protected:
  // The correlators that quarkProp writes beside the propagator, if obsvP is set and all four source spins are solved.
  enum class Observables { none, midpoint, midpointAndCurrents };
  virtual Observables observables() const = 0;

private:
  virtual LinOp* linOpAt(State state, const Real& m_q) const = 0;
};

class UnprecDWFermActBaseArray
    : public DWFermActBase<UnprecWilsonTypeFermAct5D<LatticeFermion>, UnprecDWLikeLinOpBaseArray>
{
  UnprecDWLikeLinOpBaseArray* linOpAt(State state, const Real& m_q) const final { return unprecLinOp(state, m_q); }
};

class EvenOddPrecDWFermActBaseArray
    : public DWFermActBase<EvenOddPrecConstDetWilsonTypeFermAct5D<LatticeFermion>, EvenOddPrecDWLikeLinOpBaseArray>
{
public:
  virtual EvenOddPrecDWLikeLinOpBaseArray* precLinOp(State state, const Real& m_q) const = 0;

private:
  EvenOddPrecDWLikeLinOpBaseArray* linOpAt(State state, const Real& m_q) const final { return precLinOp(state, m_q); }
};

// A domain-wall action with a record of its parameters, which has at least Mass and N5.
template <class Base, class Params> class DWFermActWith : public Base
{
public:
  DWFermActWith(const Handle<CreateFermState<LatticeFermion>>& creator, const Params& param)
      : param(param), creator(creator)
  {
    checkedN5(param.N5);
  }
  const CreateFermState<LatticeFermion>& getCreateState() const override { return *creator; }
  Real getQuarkMass() const override { return param.Mass; }
  int size() const override { return param.N5; }

protected:
  static constexpr bool isEvenOdd = std::is_same_v<Base, EvenOddPrecDWFermActBaseArray>;
  const Params param;

private:
  const Handle<CreateFermState<LatticeFermion>> creator;
};
} // namespace Kestrel
