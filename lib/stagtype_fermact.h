// Staggered fermion actions: their fields have colour, but no spin.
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

  // Solves for all three colour columns, whatever quarkSpinType says: a staggered quark has no spin to choose.
  void quarkProp(LatticeStaggeredPropagator& q_sol, XMLWriter& xml_out, const LatticeStaggeredPropagator& q_src,
                 State state, const GroupXML_t& invParam, QuarkSpinType, int& ncg_had) const override;
};

class UnprecStaggeredTypeFermAct : public StaggeredTypeFermAct
{
};

// A staggered action that solves for propagators on the even sites, always by conjugate gradient, whatever solver the
// input names.
class EvenOddStaggeredTypeFermAct : public StaggeredTypeFermAct
{
public:
  EvenOddLinearOperator<Fermion>* linOp(State state) const override = 0;
  StaggeredMdagM* lMdagM(State state) const override = 0;
  SystemSolver<Fermion>* qprop(State state, const GroupXML_t& invParam) const override;
  SystemSolver<Fermion>* qprop(State state, const SysSolverCGParams& invParam) const;
};

// Makes a staggered fermion action by its name, the input's "FermAct".
using StaggeredTypeFermActFactory = Factory<StaggeredTypeFermAct>;
} // namespace Kestrel
