// A single fermion fills the lanes with sites instead: those that follow each other in the stencil's order.
#include "wilson_hop.h"

namespace Kestrel {
namespace {
constexpr int width = complexLaneCount;
constexpr int halfSpinor = 2 * Nc * 2, spinor = Ns * Nc * 2; // in doubles

// Two complex numbers of a site fill half a register of four lanes, or a whole one of two.
using Two = Doubles<4>;
WREN_INLINE Two twoAt(const double* numbers)
{
  Two z;
  std::memcpy(&z, numbers, sizeof z);
  return z;
}

// x[k] = the complex number k that follows each of the addresses, for even n.
template <int n, int sites> WREN_INLINE void loadSites(const double* const (&from)[sites], ComplexPack<sites>* x)
{
  for (int k = 0; k < n; k += 2)
    if constexpr (sites == 4) {
      const auto low = __builtin_shufflevector(twoAt(from[0] + 2 * k), twoAt(from[1] + 2 * k), 0, 1, 2, 3, 4, 5, 6, 7);
      const auto high = __builtin_shufflevector(twoAt(from[2] + 2 * k), twoAt(from[3] + 2 * k), 0, 1, 2, 3, 4, 5, 6, 7);
      x[k].numbers = __builtin_shufflevector(low, high, 0, 1, 4, 5, 8, 9, 12, 13);
      x[k + 1].numbers = __builtin_shufflevector(low, high, 2, 3, 6, 7, 10, 11, 14, 15);
    } else if constexpr (sites == 2) {
      x[k].numbers = __builtin_shufflevector(twoAt(from[0] + 2 * k), twoAt(from[1] + 2 * k), 0, 1, 4, 5);
      x[k + 1].numbers = __builtin_shufflevector(twoAt(from[0] + 2 * k), twoAt(from[1] + 2 * k), 2, 3, 6, 7);
    } else
      std::memcpy(&x[k], from[0] + 2 * k, 2 * sizeof *x);
}
template <int n, int sites> WREN_INLINE void storeSites(double* const (&to)[sites], const ComplexPack<sites>* x)
{
  for (int k = 0; k < n; k += 2) {
    const auto put = [&](int site, const Two& z) { std::memcpy(to[site] + 2 * k, &z, sizeof z); };
    const auto &a = x[k].numbers, &b = x[k + 1].numbers;
    put(0, __builtin_shufflevector(a, b, 0, 1, 2 * sites, 2 * sites + 1));
    if constexpr (sites > 1) put(1, __builtin_shufflevector(a, b, 2, 3, 2 * sites + 2, 2 * sites + 3));
    if constexpr (sites > 2) {
      put(2, __builtin_shufflevector(a, b, 4, 5, 12, 13));
      put(3, __builtin_shufflevector(a, b, 6, 7, 14, 15));
    }
  }
}

// sum += the term of direction d, with a link of its own in every lane.
template <class Spin, int d> WREN_INLINE void addHop(LaneSpinor& sum, const Stencil::Link& u, const LaneSpinor& psi)
{
  const LaneHalfSpinor h = Spin::template project<d>(psi);
  unrolled<2>([&](auto s) WREN_INLINE_LAMBDA {
    ComplexLanes re[Nc] = {}, im[Nc] = {};
    for (int j = 0; j < Nc; ++j)
      for (int i = 0; i < Nc; ++i) {
        re[i] = re[i] + h[Nc * s + j].realParts() * u[Nc * i + j];
        im[i] = im[i] + h[Nc * s + j].imagParts() * u[Nc * i + j];
      }
    unrolled<Nc>([&](auto i)
                     WREN_INLINE_LAMBDA { Spin::template add<d, s, i>(sum, addTimesPowerOfI(re[i], 1, im[i])); });
  });
}

std::vector<const Map*> nearestNeighbours()
{
  std::vector<const Map*> maps;
  for (int mu = 0; mu < Nd; ++mu)
    for (const int sign : {FORWARD, BACKWARD}) maps.push_back(&shift.map(sign, mu));
  return maps;
}
} // namespace

WilsonHop::WilsonHop(const multi1d<LatticeColorMatrix>& u, int lanes)
    : stencil(
          nearestNeighbours(),
          [&u](int d) { return d % 2 ? LatticeColorMatrix(shift(adj(u[d / 2]), BACKWARD, d / 2)) : u[d / 2]; },
          laneGroups(lanes) * sizeof(LaneSpinor))
{
}

// chi = what combine(visits, D psi) makes of D psi; it may read phi at these sites. The last site may stand in several
// lanes.
template <int isign, class Combine>
void WilsonHop::run(LatticeFermion& chi, const LatticeFermion& phi, const LatticeFermion& psi, int cb,
                    const Combine& combine) const
{
  using Spin = WilsonSpinMatrix<isign>;
  static const double zeros[halfSpinor] = {};
  const double* const local = numbersOf(psi.elem(0));
  const Stencil::Checkerboard& board = stencil.checkerboard(cb);

  Halo<directions, HalfFermionOf<double>> halo(cb, 1);
  unrolled<directions>([&](auto d) {
    halo.send(d, stencil.map(d),
              [&](int site, HalfFermionOf<double>* to) { *to = spinProject<d / 2, Spin::sign(d)>(psi.elem(site)); });
  });

  const bool outgrowsCache = board.count > 1024; // else a prefetch only takes time
  for (long n = 0; n < board.count; n += width) {
    if (n == board.interior / width * width) halo.wait();
    const int* const neighbour = &board.neighbour[n * directions];
    const Stencil::Link* const u = &board.links[n / width * directions];
    const Stencil::Visit* const later = &board.visits[n + width];
    LaneSpinor sum{};
    unrolled<directions>([&](auto d) WREN_INLINE_LAMBDA {
      if (outgrowsCache) {
        prefetch<directions * sizeof *u, d, directions, Read::once>(u + directions);
        if constexpr (d < 2 * width) {
          for (const int site : later[d / 2].fetch) prefetch<sizeof psi.elem(0), d % 2, 2>(&psi.elem(site));
          prefetch<sizeof psi.elem(0)>(&(d % 2 ? chi : phi).elem(later[d / 2].site));
        }
      }

      // What another node sent is projected already: with a lower half of zeros the projection leaves it as it is.
      const double *upper[width], *lower[width];
      for (int k = 0; k < width; ++k) {
        const long s = neighbour[k * directions + d];
        upper[k] = s >= 0 ? local + s * spinor : numbersOf(halo.received[d][~s]);
        lower[k] = s >= 0 ? upper[k] + halfSpinor : zeros;
      }
      LaneSpinor x;
      loadSites<6>(upper, &x[0]);
      loadSites<6>(lower, &x[6]);
      addHop<Spin, d>(sum, u[d], x);
      computeNow(sum);
    });
    combine(&board.visits[n], sum);
    double* to[width];
    for (int k = 0; k < width; ++k) to[k] = numbersOf(chi.elem(board.visits[n + k].site));
    storeSites<12>(to, &sum[0]);
  }
  halo.wait();
}

void WilsonHop::apply(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, int cb) const
{
  const auto keep = [](const Stencil::Visit*, LaneSpinor&) {};
  isign == PLUS ? run<PLUS>(chi, chi, psi, cb, keep) : run<MINUS>(chi, chi, psi, cb, keep);
}

void WilsonHop::apply(LatticeFermion& chi, double a, const LatticeFermion& phi, double b, const LatticeFermion& psi,
                      PlusMinus isign, int cb) const
{
  const auto add = [&, a, b](const Stencil::Visit* visits, LaneSpinor& Dpsi) WREN_INLINE_LAMBDA {
    const double* from[width];
    for (int k = 0; k < width; ++k) from[k] = numbersOf(phi.elem(visits[k].site));
    LaneSpinor x;
    loadSites<12>(from, &x[0]);
    Dpsi = a * x + b * Dpsi;
  };
  isign == PLUS ? run<PLUS>(chi, phi, psi, cb, add) : run<MINUS>(chi, phi, psi, cb, add);
}
} // namespace Kestrel
