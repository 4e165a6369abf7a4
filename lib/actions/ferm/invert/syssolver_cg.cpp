#include "syssolver_cg.h"

#include "registration.h"

namespace Kestrel {
namespace {
// The creator of a solver, as its factory wants it.
template <class Product, class Solver, class Operator>
Product* create(XMLReader& xml, const std::string& path, Handle<Operator> M)
{
  return new Solver(M, SysSolverCGParams(xml, path));
}
} // namespace

#define REGISTER(Kind, Solver, Operator, T)                                                                            \
  registerKind<Solver##Factory<T>, create<Solver<T>, Kind<T>, Operator<T>>>(name)
#define CG_KIND(Kind, text, Solver, Operator)                                                                          \
  namespace Kind##Env                                                                                                  \
  {                                                                                                                    \
    const std::string name = text;                                                                                     \
    bool registerAll() { return REGISTER(Kind, Solver, Operator, LatticeFermion); }                                    \
  }
CG_KIND(LinOpSysSolverCGTiming, "CG_INVERTER_TIMINGS", LinOpSystemSolver, LinearOperator)
CG_KIND(LinOpSysSolverCGArray, "CG_INVERTER", LinOpSystemSolverArray, LinearOperatorArray)
CG_KIND(MdagMSysSolverCG, "CG_INVERTER", MdagMSystemSolver, LinearOperator)
CG_KIND(MdagMSysSolverCGTimings, "CG_INVERTER_TIMING", MdagMSystemSolver, LinearOperator)
CG_KIND(MdagMSysSolverCGArray, "CG_INVERTER", MdagMSystemSolverArray, LinearOperatorArray)

namespace LinOpSysSolverCGEnv {
const std::string name = "CG_INVERTER";
bool registerAll()
{
  return REGISTER(LinOpSysSolverCG, LinOpSystemSolver, LinearOperator, LatticeFermion) &
         REGISTER(LinOpSysSolverCG, LinOpSystemSolver, LinearOperator, LatticeStaggeredFermion);
}
} // namespace LinOpSysSolverCGEnv
#undef CG_KIND
#undef REGISTER
} // namespace Kestrel
