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

using Site = LaneStaggeredFermion::Site;
constexpr int width = complexLaneCount;

// The matrix of one visit in a Stencil::Link.
struct Link
{
  WREN_INLINE const RComplex<double>& operator()(int i, int j) const { return first[(Nc * i + j) * width]; }
  const RComplex<double>* first;
};

// A sum of products u x.
class ProductSum
{
public:
  WREN_INLINE void add(const Link& u, const Site& x)
  {
    unrolled<Nc * Nc>([&](int k) WREN_INLINE_LAMBDA { rows[k % Nc].add(u(k % Nc, k / Nc), x[k / Nc]); });
  }
  WREN_INLINE Site value() const
  {
    return Site::of([&](int i) WREN_INLINE_LAMBDA { return rows[i].value(); });
  }

private:
  RowSum<ComplexLanes> rows[Nc];
};

// sum + u^dag x, with ix = i x.
WREN_INLINE Site plusAdjointProduct(const Site& sum, const Link& u, const Site& x, const Site& ix)
{
  return Site::of([&](int i) WREN_INLINE_LAMBDA {
    ComplexLanes z = sum[i];
    unrolled<Nc>([&](int j) WREN_INLINE_LAMBDA { z = z + u(j, i).real() * x[j] - u(j, i).imag() * ix[j]; });
    return z;
  });
}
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

// A site collects D psi from its neighbours and hands it back to them along the same links, which are still in the
// cache. What is meant for another node takes the place of the value that came from there.
// The loops over the hops stay loops: written out they take a third longer.
void AsqtadHop::addNormal(LaneStaggeredFermion& chi, const LaneStaggeredFermion& psi, int cb, LaneReals& norm) const
{
  constexpr int linkBytes = sizeof(Stencil::Link) / width, ahead = Stencil::ahead;
  static const Site nothing{};
  const Stencil::Checkerboard& board = stencil.checkerboard(cb);
  const long groups = psi.groups(), start = psi.subset().start();

  Halo<hops, Site> halo(cb, groups);
  for (int d = 0; d < hops; ++d)
    halo.send(d, maps[d], [&](int site, Site* to) WREN_INLINE_LAMBDA {
      for (int g = 0; g < groups; ++g) to[g] = psi(site, g);
    });

  for (long n = 0; n < board.count; ++n) {
    if (n == board.interior) halo.wait();
    const int *const neighbour = &board.neighbour[n * hops], *const later = neighbour + ahead * hops;
    const auto link = [u = stencil.linksOf(cb, n)](int d) { return Link{u + d * Nc * Nc * width}; };
    const char* const laterLinks = stencil.linksToFetch(cb, n);

    for (int g = 0; g < groups; ++g) {
      const Site* const in = &psi(start, g);
      Site* const out = &chi(start, g);
      const auto at = [&](auto* first, int d, long source) WREN_INLINE_LAMBDA {
        return source < 0 ? halo.received[d] + ~source * groups + g : first + (source - start) * groups;
      };

      ProductSum sum;
#pragma GCC unroll 2
      for (int d = 0; d < hops; ++d) {
        prefetch<linkBytes, 0, 2, Read::once>(laterLinks + d * linkBytes);
        prefetch<sizeof(Site)>(at(in, d, later[d]));
        sum.add(link(d), *at(in, d, neighbour[d]));
      }
      const Site x = sum.value(), ix = Site::of([&](int i) { return addTimesPowerOfI(ComplexLanes{}, 1, x[i]); });
      norm[g] += squares(x);

#pragma GCC unroll 2
      for (int d = 0; d < hops; ++d) {
        prefetch<linkBytes, 1, 2, Read::once>(laterLinks + d * linkBytes);
        if (later[d] >= 0) prefetch<sizeof(Site)>(at(out, d, later[d]));
        Site* const to = at(out, d, neighbour[d]);
        *to = plusAdjointProduct(neighbour[d] < 0 ? nothing : *to, link(d), x, ix);
      }
    }
  }
  halo.wait();
  halo.sendBack([&](int site, const Site* from) WREN_INLINE_LAMBDA {
    for (int g = 0; g < groups; ++g) chi(site, g) = chi(site, g) + from[g];
  });
}
} // namespace Kestrel
