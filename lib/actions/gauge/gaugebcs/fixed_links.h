// Links held at given values, as the Schroedinger-functional boundary conditions do.
#pragma once

#include "boundcond.h"

namespace Kestrel {
class FixedLinks
{
public:
  // Fixes the links that mask marks, by direction and site, to those in values. Values that are not finite end the run.
  FixedLinks(multi1d<LatticeBoolean> mask, GaugeField values);

  void impose(GaugeField& u) const;
  void clear(GaugeField& force) const; // sets the force on the fixed links to zero

  const multi1d<LatticeBoolean> mask;
  const GaugeField values;

private:
  std::array<std::vector<int>, Nd> sites;
};

// Returns the numbers of this node's sites where a mask is true.
std::vector<int> sitesOf(const LatticeBoolean& mask);
} // namespace Kestrel
