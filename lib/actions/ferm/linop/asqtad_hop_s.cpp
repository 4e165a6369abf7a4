#include "asqtad_hop_s.h"

#include "eo_linearop.h"
#include "util/gauge/neighbors.h"

namespace Kestrel {
namespace {
// One of the two hops to one side. It is the long one where x_mu has the given parity and the short one elsewhere.
// Paired so, either reaches a single other node, as a Map has to, even where a node holds two slices.
struct Hop : PackageMapFunc
{
  explicit Hop(int d) : mu(d / 4), side(d & 2 ? BACKWARD : FORWARD), longParity(d & 1) {}

  Coords at(const Coords& x, int sign) const override
  {
    const bool isLong = (x[mu] + (sign < 0)) % 2 == longParity; // a hop changes the parity
    const int L = Layout::lattSize()[mu];
    Coords y = x;
    y[mu] = (x[mu] + sign * side * (isLong ? 3 : 1) + 2 * L) % L;
    return y;
  }

  LatticeColorMatrix link(const GaugeField& fat, const GaugeField& triple) const
  {
    const LatticeBoolean isLong = Layout::latticeCoordinate(mu) % 2 == longParity;
    if (side == FORWARD) return where(isLong, triple[mu], fat[mu]);
    const LatticeColorMatrix twoBack = shift(neighbor(triple[mu], BACKWARD, mu), BACKWARD, mu);
    return -adj(where(isLong, neighbor(twoBack, BACKWARD, mu), neighbor(fat[mu], BACKWARD, mu)));
  }

  int mu, side, longParity;
};
} // namespace

AsqtadHop::AsqtadHop(const GaugeField& fat, const GaugeField& triple)
{
  requireEvenLattice();
  std::vector<const Map*> neighbours;
  for (int d = 0; d < hops; ++d) {
    maps[d].make(Hop(d));
    neighbours.push_back(&maps[d]);
  }
  stencil = Stencil(neighbours, [&](int d) { return Hop(d).link(fat, triple); });
}
} // namespace Kestrel
