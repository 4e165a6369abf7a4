#include "util/gauge/reunit.h"

#include "util/gauge/su3_site.h"
#include "util/gauge/time_spent.h"

namespace Kestrel {
namespace ReunitEnv {
static double time_spent = 0;
double getTime() { return time_spent; }
} // namespace ReunitEnv

namespace {
// Written so that a deviation that is no number counts too.
bool isBad(double deviation2) { return !(deviation2 <= 1e-5 * 1e-5); }

// 288 bytes a site. label(i, bad) learns of every site; returns how many were bad on all nodes.
template <class F> int reunitAndCount(LatticeColorMatrix& u, const Subset& s, F label)
{
  int count = 0;
  forEachSite(s, [&](int i) {
    const bool bad = isBad(reunitarize(u.elem(i)));
    count += bad;
    label(i, bad);
  });
  Skua_sum_int(&count);
  return count;
}
} // namespace

void reunit(LatticeColorMatrix& u, const Subset& s)
{
  const TimeSpent time(ReunitEnv::time_spent);
  forEachSite(s, [&](int i) { reunitarize(u.elem(i)); });
}

void reunit(LatticeColorMatrix& u, int& numbad, Reunitarize mode, const Subset& s)
{
  numbad = 0;
  if (mode != REUNIT_ABORT && mode != REUNIT_LABEL) return reunit(u, s);
  const TimeSpent time(ReunitEnv::time_spent);
  numbad = reunitAndCount(u, s, [](int, bool) {});
  if (mode == REUNIT_ABORT && numbad > 0) Wren_error_exit("Unitarity violated");
}

void reunit(LatticeColorMatrix& u, LatticeBoolean& bad, int& numbad, Reunitarize mode, const Subset& s)
{
  if (mode != REUNIT_LABEL) return reunit(u, numbad, mode, s);
  const TimeSpent time(ReunitEnv::time_spent);
  numbad = reunitAndCount(u, s, [&](int i, bool b) { bad.elem(i) = scalar(scalar(RScalar(b))); });
}
} // namespace Kestrel
