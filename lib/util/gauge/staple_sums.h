// Sums of staples, of which every smearing of links is made.
#pragma once

#include "util/gauge/neighbors.h"
#include "util/gauge/su3_site.h"

#include <vector>

namespace Kestrel {
// The two staples around the links of direction mu in the plane with nu, of links A along mu and B along nu:
//   weight (B(x) A(x+nu) B(x+mu)^+  +  B(x-nu)^+ A(x-nu) B(x-nu+mu)).
struct Staples
{
  const LatticeColorMatrix &A, &B;
  int mu, nu;
  double weight;
};

// Several sums, computed where they are asked for: the links outlive this and stay as they are. Collective to make; the
// nodes exchange links at two moments only.
class StapleSums
{
public:
  explicit StapleSums(const std::vector<std::vector<Staples>>& terms);
  ~StapleSums();

  ColorMatrixSite at(int sum, int i) const;

private:
  class Plane;
  std::vector<std::vector<Plane>> sums;
};
} // namespace Kestrel
