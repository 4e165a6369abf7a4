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

  virtual UnprecLinearOperator<LatticeFermion>* unprecLinOp(State state, const Real& m) const = 0; // D(m)
  virtual DiffLinearOperator<LatticeFermion>* lMdagM(State state, Chirality chirality) const = 0;  // on such fields
  virtual Operator* lgamma5epsH(State state) const = 0;
  virtual Operator* DeltaLs(State state) const; // (1 - eps^2) / 4

  // With the cruder sign function of a preconditioner.
  virtual Operator* lgamma5epsHPrecondition(State state) const = 0;
  virtual Operator* linOpPrecondition(State state) const = 0;
  virtual Operator* lMdagMPrecondition(State state) const = 0;
  virtual Operator* lMdagMPrecondition(State state, Chirality chirality) const = 0;

  UnprecLinearOperator<LatticeFermion>* linOp(State state) const override { return unprecLinOp(state, getQuarkMass()); }
  Operator* hermitianLinOp(State state) const override;
  SystemSolver<LatticeFermion>* qprop(State state, const GroupXML_t& invParam) const override;

  // N masses from one solve, for an action without mass. n_soln chooses what the fields of psi become:
  //   1  (D^-1 - 1) chi / (1 - m)     3  both, in 2 N fields
  //   2  the same with D^dag          4  (D^dag D)^-1 chi
  void multiQprop(multi1d<LatticeFermion>& psi, const multi1d<Real>& masses, State state, const LatticeFermion& chi,
                  const GroupXML_t& invParam, int n_soln, int& n_count) const;
  // The twelve columns of a source; n_soln is not 3.
  void multiQuarkProp(multi1d<LatticePropagator>& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src,
                      State state, const multi1d<Real>& masses, const GroupXML_t& invParam, int n_soln,
                      int& ncg_had) const;
};
} // namespace Kestrel
