#include "syssolver_polyprec_cg.h"

#include "registration.h"

namespace Kestrel {
namespace PolyPrecSysSolverCGEnv {
const std::string name = "CG_INVERTER";
static PolyPrecSystemSolver<LatticeFermion>* createFerm(XMLReader& xml, const std::string& path,
                                                        Handle<LinearOperator<LatticeFermion>> A)
{
  return new PolyPrecSysSolverCG<LatticeFermion>(A, SysSolverCGParams(xml, path));
}
bool registerAll() { return registerKind<PolyPrecSystemSolverFactory<LatticeFermion>, createFerm>(name); }
} // namespace PolyPrecSysSolverCGEnv

bool PolyPrecSysSolverEnv::registerAll() { return PolyPrecSysSolverCGEnv::registerAll(); }
} // namespace Kestrel
