/*
 * Defines the factory functions of the two staggered actions and registers them together with the
 * solvers, boundary conditions and states that they use.
 */
#include "fermacts_aggregate_s.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "actions/ferm/invert/multi_syssolver_aggregate.h"
#include "actions/ferm/invert/syssolver_aggregate.h"
#include "asqtad_fermact_s.h"
#include "klein_gordon_fermact_s.h"
#include "registration.h"

namespace Kestrel {
// These macros define ordinary functions that are not inline, so they may be expanded in just one
// source file. For both actions that is this one; their headers only declare the namespaces.
DEFINE_FERMACT_STAGGERED(AsqtadFermAct, AsqtadFermActParams, "ASQTAD")
DEFINE_FERMACT_STAGGERED(KleinGordonFermAct, KleinGordonFermActParams, "KLEIN_GORDON")

bool StaggeredTypeFermActsEnv::registerAll()
{
  // Kept between calls, for registerOnce.
  static bool registered = false;
  return registerOnce(registered, {
                                      LinOpSysSolverEnv::registerAll,
                                      MdagMSysSolverEnv::registerAll,
                                      MdagMMultiSysSolverEnv::registerAll,
                                      StaggeredTypeFermBCEnv::registerAll,
                                      StaggeredCreateFermStateEnv::registerAll,
                                      AsqtadFermActEnv::registerAll,
                                      KleinGordonFermActEnv::registerAll,
                                  });
}
} // namespace Kestrel
