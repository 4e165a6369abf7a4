// Applies the asqtad hopping term,
//   (D psi)(x) = sum_mu F_mu(x) psi(x + mu) + T_mu(x) psi(x + 3 mu) - F_mu(x - mu)^dag psi(x - mu)
//                                                                   - T_mu(x - 3 mu)^dag psi(x - 3 mu),
// in one pass over a checkerboard. A site reads 2304 bytes of links, for all columns together.
#pragma once

#include "kestrel.h"
#include "wren_stencil.h"

namespace Kestrel {
class AsqtadHop
{
public:
  AsqtadHop(const GaugeField& fat, const GaugeField& triple); // collective
  AsqtadHop(const AsqtadHop&) = delete;

  // Applies the hopping term D to several fermions at once, in groups that fill a vector register. At each site of
  // checkerboard cb, hook(site, group, D psi) gets the result for one group. The fields in `touched` are prefetched for
  // the hook.
  void apply(const LaneStaggeredFermion& psi, int cb, const auto& hook, const auto&... touched) const
  {
    stencil.apply<hops>(psi, cb, hook, touched...);
  }
  // Adds D^dag D psi to chi, and this node's part of |D psi|^2 to norm. psi and chi lie on one checkerboard, D psi on
  // the other, cb. Reads each link once for D and D^dag. The last bits of chi depend on the node grid. Collective.
  void addNormal(LaneStaggeredFermion& chi, const LaneStaggeredFermion& psi, int cb, LaneReals& norm) const;

private:
  static constexpr int hops = 4 * Nd;
  std::array<Map, hops> maps;
  Stencil stencil;
};
} // namespace Kestrel
