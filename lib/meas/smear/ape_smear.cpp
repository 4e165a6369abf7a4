/*
 * Replaces links by the projection onto SU(3) of themselves plus their staples. apeSmearLinks
 * repeats the step for single links over the whole field and calls APE_Smear once for each smeared
 * direction. Longer, blocked links take a separate path with staples built here.
 */
#include "meas/smear/ape_smear.h"

#include "meas/smear/projected_link.h"
#include "util/gauge/shift2.h"
#include "util/gauge/sun_proj.h"

namespace Kestrel {
namespace {
// The two staples of the plane (mu, nu). With L = 2^level they are U_nu(x) U_mu(x + L nu) U_nu(x +
// L mu)^+ and its mirror image, which is formed at x - L nu and then shifted to x.
LatticeColorMatrix blockedStaples(const GaugeField& u, int mu, int nu, int level)
{
  const LatticeColorMatrix u_nu_mu = shift2(u[nu], FORWARD, mu, level);
  return u[nu] * shift2(u[mu], FORWARD, nu, level) * adj(u_nu_mu) +
         shift2(adj(u[nu]) * u[mu] * u_nu_mu, BACKWARD, nu, level);
}
} // namespace

void APE_Smear(const GaugeField& u, LatticeColorMatrix& u_smear, int mu, int bl_level, const Real& sm_fact,
               const Real& BlkAccu, int BlkMax, int j_decay)
{
  std::vector<Staples> staples;
  for (int nu = 0; nu < Nd; ++nu)
    if (nu != mu && nu != j_decay) staples.push_back({u[mu], u[nu], mu, nu, 1});

  if (bl_level == 0)
    u_smear = projectedLink(u[mu], toDouble(sm_fact), staples, BlkAccu, BlkMax);
  else {
    LatticeColorMatrix V = sm_fact * u[mu];
    for (const Staples& plane : staples) V += blockedStaples(u, mu, plane.nu, bl_level);
    // u_smear must hold the old link before sun_proj, which takes it as an argument to update.
    u_smear = u[mu];
    sun_proj(adj(V), u_smear, BlkAccu, BlkMax);
  }
}

void apeSmearLinks(GaugeField& u, int steps, const Real& sm_fact, const Real& BlkAccu, int BlkMax, int j_decay)
{
  GaugeField next(Nd);
  for (int step = 0; step < steps; ++step) {
    for (int mu = 0; mu < Nd; ++mu)
      if (mu != j_decay) APE_Smear(u, next[mu], mu, 0, sm_fact, BlkAccu, BlkMax, j_decay);
    // The swap waits until all directions are done, so that every staple of a step is made of
    // links from before it. next[j_decay] is never set and must not be swapped in.
    for (int mu = 0; mu < Nd; ++mu)
      if (mu != j_decay) std::swap(u[mu], next[mu]);
  }
}
} // namespace Kestrel
