// The kernel of the asqtad hopping term,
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

  // Applies the hopping term D to several fermions at once, and calls hook(site, group, D psi) at every site of
  // checkerboard cb. A group is as many fermions as fit side by side into a vector register. `touched` are the fields
  // that the hook uses, to be fetched ahead.
  void apply(const LaneStaggeredFermion& psi, int cb, const auto& hook, const auto&... touched) const
  {
    stencil.apply<hops>(psi, cb, hook, touched...);
  }
  // Adds D^dag D psi to chi and this node's |D psi|^2 to norm, where the hopping term D leads onto checkerboard cb.
  // Each link is read once for both hops. The last bits of chi depend on the node grid. Collective.
  void addNormal(LaneStaggeredFermion& chi, const LaneStaggeredFermion& psi, int cb, LaneReals& norm) const;

private:
  static constexpr int hops = 4 * Nd;
  std::array<Map, hops> maps;
  Stencil stencil;
};
} // namespace Kestrel
