/*
 * Passes the registration of multi-shift solvers on to the conjugate gradient, for four and five
 * dimensions.
 */
#include "multi_syssolver_aggregate.h"

#include "multi_syssolver_cg.h"

namespace Kestrel {
bool MdagMMultiSysSolverEnv::registerAll() { return MdagMMultiSysSolverCGEnv::registerAll(); }
bool MdagMMultiSysSolverArrayEnv::registerAll() { return MdagMMultiSysSolverCGArrayEnv::registerAll(); }
} // namespace Kestrel
