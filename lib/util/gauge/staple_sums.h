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

// Both as formulas, from the links one site ahead.
using LinksAhead = Neighbors<FieldLeaf<ColorMatrixSite>>;
inline auto upperStaple(const Staples& s, const LinksAhead& A_nu, const LinksAhead& B_mu)
{
  return s.B * formula<true>(A_nu) * adj(formula<true>(B_mu));
}
inline auto lowerStaple(const Staples& s, const LinksAhead& B_mu)
{
  return Neighbors(adj(s.B) * s.A * formula<true>(B_mu), BACKWARD, s.nu);
}

// Several sums, computed where they are asked for: the links outlive this and stay as they are. Collective to make; the
// nodes exchange links at two moments only.
class StapleSums
{
public:
  explicit StapleSums(const std::vector<std::vector<Staples>>& terms);

  WREN_INLINE ColorMatrixSite at(int sum, int i) const
  {
    ColorMatrixSite C;
    zero_rep(C);
    for (const Plane& plane : sums[sum])
      C = C + scalar(scalar(RScalar(plane.weight))) * (valueAt(plane.upper, i) + valueAt(plane.lower, i));
    return C;
  }

private:
  struct Plane
  {
    double weight;
    std::invoke_result_t<decltype(upperStaple), const Staples&, const LinksAhead&, const LinksAhead&> upper;
    std::invoke_result_t<decltype(lowerStaple), const Staples&, const LinksAhead&> lower;
  };
  std::vector<std::vector<Plane>> sums;
};
} // namespace Kestrel
