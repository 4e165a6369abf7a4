/*
 * Registers the multi-shift solvers and fits their residual targets to the number of shifts.
 */
#include "multi_syssolver_cg.h"

namespace Kestrel {
multi1d<Real> targetsOfShifts(const multi1d<Real>& RsdCG, int shifts)
{
  if (RsdCG.size() == shifts) return RsdCG;
  if (RsdCG.size() != 1) abortRun("MdagMMultiSysSolverCG: shifts incompatible");
  // A single target is repeated: 1e-8 for three shifts becomes 1e-8, 1e-8, 1e-8.
  multi1d<Real> targets(shifts);
  for (Real& target : targets) target = RsdCG[0];
  return targets;
}

DEFINE_SOLVER(MdagMMultiSysSolverCG, MdagMMultiSystemSolver, LinearOperator, MultiSysSolverCGParams, "CG_INVERTER")
DEFINE_SOLVER(MdagMMultiSysSolverCGArray, MdagMMultiSystemSolverArray, LinearOperatorArray, MultiSysSolverCGParams,
              "CG_INVERTER")
} // namespace Kestrel
