// Sums of staples, of which every smearing of links is made.
#pragma once

#include "util/gauge/neighbors.h"
#include "util/gauge/su3_site.h"

#include <vector>

namespace Kestrel {
// The two staples around each link of direction mu in the plane with nu, made of the links A along mu and B along nu:
//   weight (B(x) A(x+nu) B(x+mu)^+  +  B(x-nu)^+ A(x-nu) B(x-nu+mu)).
struct Staples
{
  const LatticeColorMatrix &A, &B;
  int mu, nu;
  double weight;
};

// Computes weighted sums of staples: at(k, i) returns the k-th sum at site i. The links must outlive this object and
// stay as they are. Making it is collective.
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
