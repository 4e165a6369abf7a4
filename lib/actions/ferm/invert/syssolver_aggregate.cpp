/*
 * Gathers the registration functions of the single-system solvers into four groups, by the
 * equation solved, with M or M^dag M, and by the dimension of the fields. A new solver has to be
 * added to the list of its group. The timing solvers are listed for four dimensions only.
 */
#include "syssolver_aggregate.h"

#include "registration.h"
#include "syssolver_cg.h"

namespace Kestrel {
bool LinOpSysSolverEnv::registerAll()
{
  // Each group has a flag of its own, which lives as long as the program, so registering one group
  // does not mark another as done.
  static bool registered = false;
  return registerOnce(registered, {
                                      LinOpSysSolverCGEnv::registerAll,
                                      LinOpSysSolverCGTimingEnv::registerAll,
                                  });
}
bool LinOpSysSolverArrayEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      LinOpSysSolverCGArrayEnv::registerAll,
                                  });
}
bool MdagMSysSolverEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      MdagMSysSolverCGEnv::registerAll,
                                      MdagMSysSolverCGTimingsEnv::registerAll,
                                  });
}
bool MdagMSysSolverArrayEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      MdagMSysSolverCGArrayEnv::registerAll,
                                  });
}
} // namespace Kestrel
