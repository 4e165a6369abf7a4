/*
 * Solves D psi = chi for a four-dimensional overlap operator by conjugate gradients and turns the
 * solution into a propagator without contact term. The solver asks the action for its operators at
 * each call, picks a cheaper route for a chiral source, and measures the residual with D itself
 * before it subtracts the source.
 */
#include "actions/ferm/fermacts/overlap_fermact_base_w.h"

#include "actions/ferm/invert/invcg1.h"
#include "actions/ferm/invert/invcg2.h"
#include "actions/ferm/invert/syssolver_cg_params.h"
#include "actions/ferm/linop/lDeltaLs_w.h"
#include "actions/ferm/linop/mdagm_linop.h"

namespace Kestrel {
namespace {
using Operator = OverlapFermActBase::Operator;

class Ovlap4DQprop : public SystemSolver<LatticeFermion>
{
public:
  Ovlap4DQprop(const OverlapFermActBase* action, OverlapFermActBase::State state, const SysSolverCGParams& invParam)
      : action(action), state(state), invParam(invParam)
  {
  }
  const OrderedSubset& subset() const override { return all; }

  SystemSolverResults_t operator()(LatticeFermion& psi, const LatticeFermion& chi) const override
  {
    const Handle<Operator> D(action->linOp(state));
    const Chirality chirality = isChiralVector(chi);
    SystemSolverResults_t result;
    LatticeFermion t = psi;
    if (chirality != CH_NONE && action->isChiral()) { // one sign function an iteration, not two
      // Solves D^dag D t = chi within one chirality; psi = D^dag t then solves D psi = chi,
      // because D commutes with its adjoint as far as the sign function is accurate. The other
      // branch solves D^dag D psi = D^dag chi.
      const Handle<Operator> DdagD(action->lMdagM(state, chirality));
      result = InvCG1(*DdagD, chi, t, invParam.RsdCG, invParam.MaxCG);
      (*D)(psi, t, MINUS);
    } else {
      (*D)(t, chi, MINUS);
      result = InvCG2(*D, t, psi, invParam.RsdCG, invParam.MaxCG);
    }

    (*D)(t, psi, PLUS);
    result.resid = sqrt(norm2(t - chi));
    // For a zero source the absolute residual is printed, which avoids a division by zero.
    const double resid = toDouble(result.resid), norm = std::sqrt(toDouble(norm2(chi)));
    WrenIO::cout << "OvQprop || chi - D psi ||/||chi|| = " << (norm > 0 ? resid / norm : resid)
                 << "  n_count = " << result.n_count << " iters" << std::endl;
    // Reaching the limit counts as failure even if the last iteration converged: with MaxCG =
    // 1000, a count of 999 passes and 1000 ends the run.
    if (result.n_count >= invParam.MaxCG)
      Wren_error_exit("Zolotarev4DFermAct::qprop: No convergence in solver: n_count = %d\n", result.n_count);

    // This has to follow the residual, which needs the plain D^-1 chi. At mass 0.5 the result is 2
    // (psi - chi); mass 1 would divide by zero.
    psi = 1 / (1 - toDouble(action->getQuarkMass())) * (psi - chi);
    return result;
  }

private:
  // Holds the clone made in qprop, so the solver does not depend on the lifetime of the action
  // that made it.
  const Handle<const OverlapFermActBase> action;
  const OverlapFermActBase::State state;
  const SysSolverCGParams invParam;
};
} // namespace

Operator* OverlapFermActBase::hermitianLinOp(State state) const { return new lgherm<LatticeFermion>(linOp(state)); }

// Built at mass 0 whatever the mass of the action, since (1 - eps^2) / 4 contains no mass.
Operator* OverlapFermActBase::DeltaLs(State state) const { return new lDeltaLs(unprecLinOp(state, 0)); }

SystemSolver<LatticeFermion>* OverlapFermActBase::qprop(State state, const GroupXML_t& invParam) const
{
  const SysSolverCGParams cg(invParam);
  return new Ovlap4DQprop(clone(), state, cg);
}
} // namespace Kestrel
