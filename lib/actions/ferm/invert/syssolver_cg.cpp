/*
 * Registers the conjugate gradient solvers under the names that select them. CG_INVERTER can stand
 * for several classes, since each is registered for a different solver interface.
 */
#include "syssolver_cg.h"

namespace Kestrel {
// Reads the parameters first, so invalid ones end the run before a solver exists. The solver is
// created with new, and the receiver has to take ownership.
LinOpSystemSolver<LatticeStaggeredFermion>*
LinOpSysSolverCGEnv::createStagFerm(XMLReader& xml, const std::string& path,
                                    Handle<LinearOperator<LatticeStaggeredFermion>> A)
{
  return new LinOpSysSolverCG<LatticeStaggeredFermion>(A, SysSolverCGParams(xml, path));
}

DEFINE_SOLVER(LinOpSysSolverCG, LinOpSystemSolver, LinearOperator, SysSolverCGParams, "CG_INVERTER",
              registerKind<LinOpSystemSolverFactory<LatticeStaggeredFermion>, createStagFerm>)
DEFINE_SOLVER(LinOpSysSolverCGTiming, LinOpSystemSolver, LinearOperator, SysSolverCGParams, "CG_INVERTER_TIMINGS")
DEFINE_SOLVER(LinOpSysSolverCGArray, LinOpSystemSolverArray, LinearOperatorArray, SysSolverCGParams, "CG_INVERTER")
DEFINE_SOLVER(MdagMSysSolverCG, MdagMSystemSolver, LinearOperator, SysSolverCGParams, "CG_INVERTER")
DEFINE_SOLVER(MdagMSysSolverCGTimings, MdagMSystemSolver, LinearOperator, SysSolverCGParams, "CG_INVERTER_TIMING")
DEFINE_SOLVER(MdagMSysSolverCGArray, MdagMSystemSolverArray, LinearOperatorArray, SysSolverCGParams, "CG_INVERTER")
} // namespace Kestrel
