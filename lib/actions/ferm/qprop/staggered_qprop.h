// The even-odd solve of staggered quarks: conjugate gradient on the even sites, from which the odd ones follow.
#pragma once

#include "actions/ferm/invert/syssolver_cg_params.h"
#include "stag_linearop.h"
#include "syssolver.h"

namespace Kestrel {
// Solves M psi = chi on all sites for staggered quarks. The first guess is psi on the even sites. Returns
// resid = |M psi - chi|. A mass of zero ends the run, and so does a solve that does not converge before MaxCG
// iterations.
class EvenOddFermActQprop : public SystemSolver<LatticeStaggeredFermion>
{
  using T = LatticeStaggeredFermion;

public:
  EvenOddFermActQprop(const Handle<EvenOddLinearOperator<T>>& M, const Handle<StaggeredMdagM>& MdagM, const Real& Mass,
                      const SysSolverCGParams& param)
      : M(M), MdagM(MdagM), Mass(Mass), param(param)
  {
  }

  SystemSolverResults_t operator()(T& psi, const T& chi) const override
  {
    return solveColumns({&psi, 1}, {&chi, 1})[0];
  }
  std::vector<SystemSolverResults_t> solveColumns(std::span<T> psi, std::span<const T> chi) const override
  {
    return solveAnnounced(psi, chi, [](int) {});
  }
  std::vector<SystemSolverResults_t> solveAnnounced(std::span<T> psi, std::span<const T> chi,
                                                    const std::function<void(int)>& announce) const override;
  int columnsAtOnce() const override;
  const OrderedSubset& subset() const override { return all; }

private:
  Real complete(T& psi, const T& chi) const;

  const Handle<EvenOddLinearOperator<T>> M;
  const Handle<StaggeredMdagM> MdagM;
  const Real Mass;
  const SysSolverCGParams param;
};
} // namespace Kestrel
