/*
 * Projects each site of a in place and adds the time of every call to one running total, which
 * getTime reads.
 */
#include "util/gauge/taproj.h"

#include "util/gauge/su3_site.h"
#include "util/gauge/time_spent.h"

namespace Kestrel {
namespace TaprojEnv {
static double time_spent = 0;
double getTime() { return time_spent; }
} // namespace TaprojEnv

void taproj(LatticeColorMatrix& a)
{
  // Must live to the end of the function: its destructor adds the time.
  const TimeSpent time(TaprojEnv::time_spent);
  forEachSiteInLanes(all, [&](const LaneSites& lanes) { store(algebraPart(load(a, lanes)), a, lanes); });
}
} // namespace Kestrel
