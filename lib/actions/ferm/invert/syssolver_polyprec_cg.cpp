/*
 * Puts the plain conjugate gradient into the factory of solvers for polynomially preconditioned
 * operators.
 */
#include "syssolver_polyprec_cg.h"

namespace Kestrel {
DEFINE_SOLVER(PolyPrecSysSolverCG, PolyPrecSystemSolver, LinearOperator, SysSolverCGParams, "CG_INVERTER")

bool PolyPrecSysSolverEnv::registerAll() { return PolyPrecSysSolverCGEnv::registerAll(); }
} // namespace Kestrel
