// The hopping term of all Wilson-type operators, the kernel in which a run spends its time.
//
// Several fermions go through it side by side (wren_lanefield.h), and a hook says what becomes of D psi at a site:
//
//   LaneFermion even(rb[0], psi.lanes());
//   D.onLanes(psi, isign, 0, [&](int site, int g, const LaneSpinor& Dpsi) WREN_INLINE_LAMBDA {
//     even(site, g) = inverseBlock(site) * Dpsi;          // g counts the groups of lanes of a site
//   }, even);                                             // the fields that the hook touches, to fetch them ahead
//
// A hook that mixes lanes, such as the slices of a fifth dimension, sees all groups of its site:
//
//   D.onSites(psi, isign, 0, [&](int site, int g, const LaneSpinor* Dpsi) { even(site, g) = K.times(Dpsi, g); }, even);
//
// A hook must not write where psi is read. wilson_linop.cpp shows two operators made so.
#pragma once

#include "lane_operator.h"
#include "wren_stencil.h"

namespace Kestrel {
// The spin matrix of each hop in the Wilson hopping term: 1 - gamma_mu for the neighbour at x + mu (d = 2 mu), and
// 1 + gamma_mu for the one at x - mu (d = 2 mu + 1); the adjoint swaps the signs. project() leaves two of the four
// spins for the link to act on, and add() rebuilds the others.
template <int isign> struct WilsonSpinMatrix
{
  static constexpr int sign(int d) { return d % 2 ? isign : -isign; }
  static constexpr int partner(int d, int spin) { return gammaOfDirection[d / 2].column[spin]; }
  static constexpr int power(int d, int spin) { return gammaOfDirection[d / 2].power[spin] + 1 - sign(d); }

  template <int d> static WREN_INLINE LaneHalfSpinor project(const LaneSpinor& psi)
  {
    return LaneHalfSpinor::of([&](int k) WREN_INLINE_LAMBDA {
      return addTimesPowerOfI(psi[k], power(d, k / Nc), psi[Nc * partner(d, k / Nc) + k % Nc]);
    });
  }
  template <int d, int spin, int color> static WREN_INLINE void add(LaneSpinor& sum, const ComplexLanes& z)
  {
    constexpr int upper = Nc * spin + color, lower = Nc * partner(d, spin) + color;
    sum[upper] = sum[upper] + z;
    sum[lower] = addTimesPowerOfI(sum[lower], power(d, partner(d, spin)), z);
  }
};

// The Wilson hopping term D from one checkerboard onto the other, cb, or its adjoint for MINUS:
//   (D psi)(x) = sum over mu of U_mu(x) (1 - gamma_mu) psi(x + mu) + U_mu(x - mu)^dag (1 + gamma_mu) psi(x - mu).
// All calls are collective.
//
// A target site takes 1320 flops and 384 bytes a fermion, and 1152 bytes of links for all fermions together.
class WilsonHop
{
public:
  WilsonHop() = default;
  // Copies the links. lanes is the expected number of fermions a call, for which the kernel is tuned; any number works.
  explicit WilsonHop(const multi1d<LatticeColorMatrix>& u, int lanes = columnsTogether);

  // chi = D psi on checkerboard cb, with the hopping term D.
  void apply(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, int cb) const;
  // chi = a phi + b D psi on checkerboard cb, with the hopping term D; chi may be phi.
  void apply(LatticeFermion& chi, double a, const LatticeFermion& phi, double b, const LatticeFermion& psi,
             PlusMinus isign, int cb) const;

  // Applies the hopping term D to several fermions at once, in groups that fill a vector register. At each site of
  // checkerboard cb, hook(site, group, D psi) gets the result for one group. The fields in `touched` are prefetched for
  // the hook.
  template <class Hook>
  void onLanes(const LaneFermion& psi, PlusMinus isign, int cb, const Hook& hook, const auto&... touched) const
  {
    if (isign == PLUS)
      stencil.apply<directions, WilsonSpinMatrix<PLUS>>(psi, cb, hook, touched...);
    else
      stencil.apply<directions, WilsonSpinMatrix<MINUS>>(psi, cb, hook, touched...);
  }

  // Applies the hopping term D to several fermions at once. hook(site, group, D psi) gets D psi of all of them, so that
  // it may mix them, and is called once for each group of fermions that fills a vector register.
  template <class Hook>
  void onSites(const LaneFermion& psi, PlusMinus isign, int cb, const Hook& hook, const auto&... touched) const
  {
    const int groups = psi.groups();
    std::vector<LaneSpinor> twoSites(2 * groups);
    LaneSpinor *growing = &twoSites[0], *complete = &twoSites[groups];
    int previous = -1;
    // Collects the groups of D psi at a site. hook() gets them when all are there, while the next site is collected.
    const auto collect = [&](int site, int g, const LaneSpinor& Dpsi) WREN_INLINE_LAMBDA {
      growing[g] = Dpsi;
      if (previous >= 0) hook(previous, g, complete);
      if (g + 1 == groups) previous = site, std::swap(growing, complete);
    };
    onLanes(psi, isign, cb, collect, touched...);
    for (int g = 0; g < groups; ++g) hook(previous, g, complete);
  }

private:
  static constexpr int directions = 2 * Nd;

  template <int isign, class Combine>
  void run(LatticeFermion& chi, const LatticeFermion& phi, const LatticeFermion& psi, int cb,
           const Combine& combine) const;

  Stencil stencil;
};
} // namespace Kestrel
