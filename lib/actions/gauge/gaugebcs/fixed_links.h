// Links held at given values, as the Schroedinger-functional boundary conditions do.
#pragma once

#include "boundcond.h"

namespace Kestrel {
class FixedLinks
{
public:
  // In each direction, the sites whose link is fixed, and its value there. Elsewhere the values have no effect.
  FixedLinks(multi1d<LatticeBoolean> mask, GaugeField values);

  void impose(GaugeField& u) const;
  void clear(GaugeField& force) const; // sets the fixed components to zero

  const multi1d<LatticeBoolean> mask;
  const GaugeField values;

private:
  std::array<std::vector<int>, Nd> sites;
};

// This node's sites where a mask is true.
std::vector<int> sitesOf(const LatticeBoolean& mask);
} // namespace Kestrel
