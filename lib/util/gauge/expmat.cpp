/*
 * Hands the field to one of two exponentials and charges the time of either to one counter.
 */
#include "util/gauge/expmat.h"

#include "util/gauge/eesu3.h"
#include "util/gauge/expsu3.h"
#include "util/gauge/time_spent.h"

namespace Kestrel {
namespace ExpMatEnv {
static double time_spent = 0;
double getTime() { return time_spent; }
} // namespace ExpMatEnv

void expmat(LatticeColorMatrix& a, ExpMat_t opt)
{
  const TimeSpent time(ExpMatEnv::time_spent);
  switch (opt) {
  case EXPMAT_CLOSED:
    return eesu3(a);
  case EXPMAT_SERIES:
    return expsu3(a, REUNIT_LABEL);
  }
  // Reached only by a value outside the enum, as both cases return.
  Wren_error_exit("unknown option");
}
} // namespace Kestrel
