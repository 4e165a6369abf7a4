/*
 * Applies stout smearing with a single weight, either to the links of one direction or to a whole
 * field in several steps. The stout routines take a weight for each pair of directions, so the
 * single weight is first spread over a table.
 */
#include "meas/smear/stout_smear.h"

#include "util/gauge/stout_utils.h"

namespace Kestrel {
namespace {
multi2d<Real> sameForAllPlanes(const Real& weight)
{
  multi2d<Real> rho(Nd, Nd);
  for (int mu = 0; mu < Nd; ++mu)
    for (int nu = 0; nu < Nd; ++nu) rho[mu][nu] = weight;
  return rho;
}
} // namespace

void stout_smear(LatticeColorMatrix& u_smear, const GaugeField& u, int mu, const Real& sm_fact,
                 const multi1d<bool>& smear_dirs)
{
  u_smear = Stouting::smearedLink(u, mu, smear_dirs, sameForAllPlanes(sm_fact));
}

void stoutSmearLinks(GaugeField& u, int steps, const Real& sm_fact, const multi1d<bool>& smear_dirs)
{
  GaugeField next;
  for (int step = 0; step < steps; ++step) {
    Stouting::smear_links(u, next, smear_dirs, sameForAllPlanes(sm_fact));
    // Swapping makes the new links the input of the next step without a copy. It covers all
    // directions, so next has to be filled even where smear_dirs is false.
    for (int mu = 0; mu < Nd; ++mu) std::swap(u[mu], next[mu]);
  }
}
} // namespace Kestrel
