// What every four-dimensional overlap action offers. Its propagators are (D^-1 - 1) / (1 - m), without contact term.
#pragma once

#include "fermact.h"
#include "util/ferm/ischiral_w.h"

namespace Kestrel {
class OverlapFermActBase : public UnprecWilsonTypeFermAct<LatticeFermion>
{
public:
  using Operator = LinearOperator<LatticeFermion>;
  using UnprecWilsonTypeFermAct::lMdagM;

  virtual OverlapFermActBase* clone() const = 0;
  virtual Real getQuarkMass() const = 0;
  virtual bool isChiral() const = 0; // whether a solve may use the chirality of its source

  virtual UnprecLinearOperator<LatticeFermion>* unprecLinOp(State state, const Real& m) const = 0; // D at mass m
  virtual DiffLinearOperator<LatticeFermion>* lMdagM(State state, Chirality chirality) const = 0;  // for one chirality
  virtual Operator* lgamma5epsH(State state) const = 0;
  virtual Operator* DeltaLs(State state) const; // (1 - eps^2) / 4, with the sign function eps

  // Makes the operator gamma5 eps(H) for a preconditioner, with a cruder approximation of the sign function eps.
  virtual Operator* lgamma5epsHPrecondition(State state) const = 0;
  virtual Operator* linOpPrecondition(State state) const = 0;  // D with the cruder eps
  virtual Operator* lMdagMPrecondition(State state) const = 0; // D^dag D with the cruder eps
  virtual Operator* lMdagMPrecondition(State state, Chirality chirality) const = 0;

  UnprecLinearOperator<LatticeFermion>* linOp(State state) const override { return unprecLinOp(state, getQuarkMass()); }
  Operator* hermitianLinOp(State state) const override;
  SystemSolver<LatticeFermion>* qprop(State state, const GroupXML_t& invParam) const override;

  // Solves for several quark masses m at once; the action's own mass has to be 0. n_soln chooses the solutions in psi:
  //   1: (D^-1 - 1) chi / (1 - m),   2: (D^-dag - 1) chi / (1 - m),
  //   3: solution 1 for every mass, then solution 2 for every mass,   4: (D^dag D)^-1 chi.
  void multiQprop(multi1d<LatticeFermion>& psi, const multi1d<Real>& masses, State state, const LatticeFermion& chi,
                  const GroupXML_t& invParam, int n_soln, int& n_count) const;
  // Computes propagators for several quark masses m, one column of the source after the other. n_soln chooses what acts
  // on the source: 1: (D^-1 - 1) / (1 - m), 2: (D^-dag - 1) / (1 - m), 4: (D^dag D)^-1; 3 ends the run.
  void multiQuarkProp(multi1d<LatticePropagator>& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src,
                      State state, const multi1d<Real>& masses, const GroupXML_t& invParam, int n_soln,
                      int& ncg_had) const;
};
} // namespace Kestrel
