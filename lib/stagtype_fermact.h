// Actions on fields of one spin.
#pragma once

#include "fermact.h"
#include "stag_linearop.h"

namespace Kestrel {
struct SysSolverCGParams;

class StaggeredTypeFermAct : public DiffFermAct4D<LatticeStaggeredFermion>
{
public:
  using Fermion = LatticeStaggeredFermion;
  using FermionAction::quarkProp;

  virtual Real getQuarkMass() const = 0;

  MdagMSystemSolver<Fermion>* invMdagM(State state, const GroupXML_t& invParam) const override;
  MdagMMultiSystemSolver<Fermion>* mInvMdagM(State state, const GroupXML_t& invParam) const override;

  // Always all three columns: there is no spin to choose.
  void quarkProp(LatticeStaggeredPropagator& q_sol, XMLWriter& xml_out, const LatticeStaggeredPropagator& q_src,
                 State state, const GroupXML_t& invParam, QuarkSpinType, int& ncg_had) const override;
};

class UnprecStaggeredTypeFermAct : public StaggeredTypeFermAct
{
};

// Solved on the even sites by conjugate gradient, whatever kind the inverter's group names.
class EvenOddStaggeredTypeFermAct : public StaggeredTypeFermAct
{
public:
  EvenOddLinearOperator<Fermion>* linOp(State state) const override = 0;
  StaggeredMdagM* lMdagM(State state) const override = 0;
  SystemSolver<Fermion>* qprop(State state, const GroupXML_t& invParam) const override;
  SystemSolver<Fermion>* qprop(State state, const SysSolverCGParams& invParam) const;
};

// Keyed by the "FermAct" of an action's group.
using StaggeredTypeFermActFactory = Factory<StaggeredTypeFermAct>;
} // namespace Kestrel
