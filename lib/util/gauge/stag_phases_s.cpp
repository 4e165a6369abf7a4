#include "util/gauge/stag_phases_s.h"

namespace Kestrel::StagPhases {
namespace {
// The parity of the coordinates of the directions that counts(nu, mu) names.
template <class F> const multi1d<LatticeInteger>& signs(F counts)
{
  static multi1d<LatticeInteger> phases;
  static std::array<Coords, 2> madeFor;
  const std::array layout{toCoords(Layout::lattSize()), toCoords(Layout::logicalSize())};
  if (std::exchange(madeFor, layout) == layout) return phases;

  phases.resize(Nd);
  Layout::forEachSite([&](int i, const Coords& x) {
    for (int mu = 0; mu < Nd; ++mu) {
      int sum = 0;
      for (int nu = 0; nu < Nd; ++nu)
        if (counts(nu, mu)) sum += x[nu];
      phases[mu].elem(i) = scalar(scalar(RScalar(sum % 2 ? -1 : 1)));
    }
  });
  return phases;
}
} // namespace

const LatticeInteger& alpha(int mu)
{
  return signs([](int nu, int mu) { return nu < mu; })[mu];
}

const LatticeInteger& beta(int mu)
{
  return signs([](int nu, int mu) { return nu > mu; })[mu];
}
} // namespace Kestrel::StagPhases
