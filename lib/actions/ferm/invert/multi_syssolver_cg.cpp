#include "multi_syssolver_cg.h"

#include "registration.h"

namespace Kestrel {
multi1d<Real> targetsOfShifts(const multi1d<Real>& RsdCG, int shifts)
{
  if (RsdCG.size() == shifts) return RsdCG;
  if (RsdCG.size() != 1) abortRun("MdagMMultiSysSolverCG: shifts incompatible");
  multi1d<Real> targets(shifts);
  for (Real& target : targets) target = RsdCG[0];
  return targets;
}

namespace MdagMMultiSysSolverCGEnv {
const std::string name = "CG_INVERTER";
static MdagMMultiSystemSolver<LatticeFermion>* createFerm(XMLReader& xml, const std::string& path,
                                                          Handle<LinearOperator<LatticeFermion>> A)
{
  return new MdagMMultiSysSolverCG<LatticeFermion>(A, MultiSysSolverCGParams(xml, path));
}
bool registerAll() { return registerKind<MdagMMultiSystemSolverFactory<LatticeFermion>, createFerm>(name); }
} // namespace MdagMMultiSysSolverCGEnv

namespace MdagMMultiSysSolverCGArrayEnv {
const std::string name = "CG_INVERTER";
static MdagMMultiSystemSolverArray<LatticeFermion>* createFerm(XMLReader& xml, const std::string& path,
                                                               Handle<LinearOperatorArray<LatticeFermion>> A)
{
  return new MdagMMultiSysSolverCGArray<LatticeFermion>(A, MultiSysSolverCGParams(xml, path));
}
bool registerAll() { return registerKind<MdagMMultiSystemSolverArrayFactory<LatticeFermion>, createFerm>(name); }
} // namespace MdagMMultiSysSolverCGArrayEnv
} // namespace Kestrel
