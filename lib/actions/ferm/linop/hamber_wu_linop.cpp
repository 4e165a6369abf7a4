/*
 * Applies a Wilson-type matrix with additional straight hops over two links. First create folds
 * the two-link coefficient into the link products; then operator() works on whole lattice fields
 * through neighbours of neighbours, while applyToLanes runs a stencil over the two-site maps. Both
 * take the one-link hops from D.
 */
#include "hamber_wu_linop.h"

#include "util/gauge/neighbors.h"

namespace Kestrel {
namespace {
// Hops 2 mu and 2 mu + 1 bring the values of x + 2 mu and of x - 2 mu.
struct TwoSites : PackageMapFunc
{
  explicit TwoSites(int d) : mu(d / 2), distance(d % 2 ? -2 : 2) {}
  Coords at(const Coords& x, int sign) const override
  {
    const int L = Layout::lattSize()[mu];
    Coords y = x;
    // Adding 2 L keeps the dividend from going negative even at extent 1: (0 - 2 + 2) % 1 = 0.
    y[mu] = (x[mu] + sign * distance + 2 * L) % L;
    return y;
  }
  int mu, distance;
};

// The first comes with 2 - gamma_mu, the second with 2 + gamma_mu; the adjoint turns both signs.
template <int isign> struct TwoHopSpinMatrix : WithoutSpinMatrix
{
  template <int d> static WREN_INLINE LaneSpinor project(const LaneSpinor& psi)
  {
    using Wilson = WilsonSpinMatrix<isign>;
    // k counts colours within spins: with Nc = 3, k = 7 is spin 2, colour 1. A gamma matrix has
    // one entry per row, a power of i, so each component needs just one partner.
    return LaneSpinor::of([&](int k) WREN_INLINE_LAMBDA {
      return addTimesPowerOfI(2 * psi[k], Wilson::power(d, k / Nc), psi[Nc * Wilson::partner(d, k / Nc) + k % Nc]);
    });
  }
};
} // namespace

void UnprecHamberWuLinOp::create(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& u0)
{
  createHopping(state);
  diagCoeff = Nd + toDouble(Mass);
  hopCoeff = -2 / (3 * toDouble(u0));
  const GaugeField& u = state->getLinks();
  twoHopLinks.resize(Nd);
  for (int mu = 0; mu < Nd; ++mu) twoHopLinks[mu] = (1.0 / (12.0 * u0 * u0)) * u[mu] * shift(u[mu], FORWARD, mu);

  std::vector<const Map*> maps;
  for (int d = 0; d < 2 * Nd; ++d) {
    twoSites[d].make(TwoSites(d));
    maps.push_back(&twoSites[d]);
  }
  twoHops = Stencil(maps, [this](int d) {
    // The backward hop needs the adjoint of the product that starts at x - 2 mu, so the link is
    // fetched through the same map as the spinor.
    return d % 2 ? LatticeColorMatrix(twoSites[d](adj(twoHopLinks[d / 2]))) : twoHopLinks[d / 2];
  });
}

void UnprecHamberWuLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  for (int cb = 0; cb < 2; ++cb) D.apply(chi, diagCoeff, psi, hopCoeff, psi, isign, cb);

  // Neighbours of neighbours are read where they lie: one pass over the fields for each direction.
  const auto sign = scalar(scalar(RScalar(double(isign))));
  unrolled<Nd>([&](auto mu) {
    const LatticeColorMatrix& u2 = twoHopLinks[mu];
    const auto forward = u2 * neighbor(neighbor(psi, FORWARD, mu), FORWARD, mu);
    const auto backward = neighbor(neighbor(adj(u2) * psi, BACKWARD, mu), BACKWARD, mu);
    forEachSite(all, [&](int site) {
      const auto f = valueAt(forward, site), b = valueAt(backward, site), both = f + b;
      // This equals (2 - sign gamma) f + (2 + sign gamma) b, with one gamma multiplication instead
      // of two.
      chi.elem(site) = chi.elem(site) + both + both + sign * (gammaOfDirection[mu] * (b - f));
    });
  });
  getFermBC().modifyF(chi);
}

void UnprecHamberWuLinOp::applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const
{
  for (int cb = 0; cb < 2; ++cb) {
    // Two hops keep the parity, so far has the parity of the sites it reads. It gathers the
    // diagonal and two-link terms before putSum adds the one-link hops.
    LaneFermion far(rb[cb], psi.lanes());
    const auto keep = [&](int site, int g, const LaneSpinor& sum)
                          WREN_INLINE_LAMBDA { far(site, g) = diagCoeff * psi(site, g) + sum; };
    if (isign == PLUS)
      twoHops.apply<2 * Nd, TwoHopSpinMatrix<PLUS>>(psi, cb, keep, far);
    else
      twoHops.apply<2 * Nd, TwoHopSpinMatrix<MINUS>>(psi, cb, keep, far);
    const auto one = [](int, const LaneSpinor& x, const LaneSpinor& y) WREN_INLINE_LAMBDA { return x + y; };
    putSum(chi, one, far, hopCoeff, psi, isign, cb);
  }
}
} // namespace Kestrel
