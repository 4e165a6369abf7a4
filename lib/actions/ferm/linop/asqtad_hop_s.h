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

  // Applies D to several fermions, which lie side by side in vector registers. At every site of checkerboard cb it
  // calls hook(site, group, D psi) for one group of fermions after the other, as many as a register holds.
  void apply(const LaneStaggeredFermion& psi, int cb, const auto& hook, const auto&... touched) const
  {
    stencil.apply<hops>(psi, cb, hook, touched...);
  }
  // chi += D^dag D psi and norm += |D psi|^2, where D leads onto checkerboard cb: two hops for one read of the links.
  // The last bits of chi depend on the node grid, as the order of a site's terms does. Collective.
  void addNormal(LaneStaggeredFermion& chi, const LaneStaggeredFermion& psi, int cb, LaneReals& norm) const;

private:
  static constexpr int hops = 4 * Nd;
  std::array<Map, hops> maps;
  Stencil stencil;
};
} // namespace Kestrel
