/*
 * Holds chosen links at given values. The constructor turns the mask into lists of sites once, so
 * that impose and clear visit only the fixed links, on this node, and leave the others as they
 * are.
 */
#include "actions/gauge/gaugebcs/fixed_links.h"

namespace Kestrel {
FixedLinks::FixedLinks(multi1d<LatticeBoolean> mask, GaugeField values)
    : mask(std::move(mask)), values(std::move(values))
{
  // this-> is needed: the parameter of the same name has been moved from.
  if (!std::isfinite(toDouble(norm2(this->values))))
    abortRun("Schroedinger functional: the fixed links are not finite: SchrPhiMult or theta is too large");
  for (int mu = 0; mu < Nd; ++mu) sites[mu] = sitesOf(this->mask[mu]);
}

void FixedLinks::impose(GaugeField& u) const
{
  for (int mu = 0; mu < Nd; ++mu)
    for (int i : sites[mu]) u[mu].elem(i) = values[mu].elem(i);
}

void FixedLinks::clear(GaugeField& force) const
{
  for (int mu = 0; mu < Nd; ++mu)
    for (int i : sites[mu]) zero_rep(force[mu].elem(i));
}

std::vector<int> sitesOf(const LatticeBoolean& mask)
{
  std::vector<int> sites;
  for (int i = 0; i < Layout::sitesOnNode(); ++i)
    if (mask.elem(i).elem().elem().elem()) sites.push_back(i);
  return sites;
}
} // namespace Kestrel
