/*
 * Projects matrices back to SU(3) a group of sites at a time and learns how far each one was from
 * it. The public calls share one loop, reunit_t, and differ in what they do with the deviation:
 * ignore it, count it, or mark the site as well.
 */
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

// 288 bytes a site. look(site, deviation^2) is called for every site.
template <class F> void reunit_t(LatticeColorMatrix& u, const Subset& s, F look)
{
  forEachSiteInLanes(s, [&](const LaneSites& lanes) {
    ColorMatrixOf<Lanes> sites = load(u, lanes);
    const Lanes deviation2 = reunitarize(sites);
    store(sites, u, lanes);
    // Stops at count because the lanes beyond it repeat the last site, which would be counted
    // again: of 10 sites, the second group holds two, and its other six lanes are copies.
    for (int l = 0; l < lanes.count; ++l) look(lanes.site[l], deviation2[l]);
  });
}
} // namespace

void reunit(LatticeColorMatrix& u, const Subset& s)
{
  const TimeSpent time(ReunitEnv::time_spent);
  reunit_t(u, s, [](int, double) {});
}

void reunit(LatticeColorMatrix& u, int& numbad, Reunitarize mode, const Subset& s)
{
  numbad = 0;
  // Handed over before the timer starts, since the other overload runs its own on the same
  // counter.
  if (mode != REUNIT_ABORT && mode != REUNIT_LABEL) return reunit(u, s);
  const TimeSpent time(ReunitEnv::time_spent);
  reunit_t(u, s, [&](int, double deviation2) { numbad += isBad(deviation2); });
  Skua_sum_int(&numbad);
  if (mode == REUNIT_ABORT && numbad > 0) Wren_error_exit("Unitarity violated");
}

void reunit(LatticeColorMatrix& u, LatticeBoolean& bad, int& numbad, Reunitarize mode, const Subset& s)
{
  // Outside REUNIT_LABEL, `bad` is left untouched.
  if (mode != REUNIT_LABEL) return reunit(u, numbad, mode, s);
  const TimeSpent time(ReunitEnv::time_spent);
  numbad = 0;
  reunit_t(u, s, [&](int i, double deviation2) {
    bad.elem(i) = scalar(scalar(RScalar(isBad(deviation2))));
    numbad += isBad(deviation2);
  });
  Skua_sum_int(&numbad);
}
} // namespace Kestrel
