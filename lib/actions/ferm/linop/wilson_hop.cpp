#include "wilson_hop.h"

#include <algorithm>

namespace Kestrel {
namespace {
constexpr int halfSpinor = 2 * Nc * 2, spinor = Ns * Nc * 2; // in doubles

// psi(x + mu) comes with 1 - gamma, psi(x - mu) with 1 + gamma; the adjoint turns both signs.
constexpr int projection(int direction, int isign) { return direction % 2 ? isign : -isign; }

template <class F, int... d> WREN_INLINE void forEachDirection(F f, std::integer_sequence<int, d...>)
{
  (f(std::integral_constant<int, d>()), ...);
}
template <class F> WREN_INLINE void forEachDirection(F f)
{
  forEachDirection(f, std::make_integer_sequence<int, 2 * Nd>());
}

// chi += u (1 + sign gamma_mu) psi for psi in two halves of 12 doubles. The lower half of the product follows from the
// upper one, since gamma (1 + gamma) = 1 + gamma. Spin s and colour c stand at 3 s + c.
template <int mu, int sign, int width>
WREN_INLINE void addHop(const std::array<ComplexPack<width>, 9>& u, const double* const (&upper)[width],
                        const double* const (&lower)[width], ComplexPack<width>* chi)
{
  constexpr GammaMatrix gamma = gammaOfDirection[mu];
  const auto power = [&](int s) { return gamma.power[s] + 1 - sign; };
  ComplexPack<width> psi[12], h[6];
  ComplexPack<width>::template load<6>(upper, psi);
  ComplexPack<width>::template load<6>(lower, psi + 6);

  for (int s = 0; s < 2; ++s) {
    ComplexPackSum<width> sum[3];
    for (int j = 0; j < 3; ++j) {
      const typename ComplexPackSum<width>::Factor projected(
          addTimesPowerOfI(psi[3 * s + j], power(s), psi[3 * gamma.column[s] + j]));
      for (int i = 0; i < 3; ++i) sum[i].add(u[3 * j + i], projected);
    }
    for (int i = 0; i < 3; ++i) h[3 * s + i] = sum[i].value();
  }
  for (int i = 0; i < 3; ++i) {
    for (int s = 0; s < 2; ++s) chi[3 * s + i] = chi[3 * s + i] + h[3 * s + i];
    for (int s = 2; s < 4; ++s) chi[3 * s + i] = addTimesPowerOfI(chi[3 * s + i], power(s), h[3 * gamma.column[s] + i]);
  }
}
} // namespace

// The neighbours' half spinors on their way from other nodes.
class WilsonHop::Halo
{
public:
  template <int isign> void send(const LatticeFermion& psi, Receivers receivers)
  {
    forEachDirection([&](auto d) {
      const Map& map = neighbours(d);
      if (!map.offNode()) return;
      faces[d] = map.face(halfSpinor * sizeof(double));
      auto* const sent = static_cast<HalfFermionOf<double>*>(faces[d]->send());
      const SlotRange slots = map.sendSlots(receivers);
      for (int k = slots.first; k < slots.last; ++k)
        sent[k] = spinProject<d / 2, projection(d, isign)>(psi.elem(map.sendList()[k]));
      faces[d]->start(receivers);
      received[d] = static_cast<const double*>(faces[d]->receive());
    });
  }
  void wait()
  {
    for (const auto& face : faces)
      if (face) face->wait();
  }

  const double* received[directions] = {};

private:
  std::shared_ptr<MapFace> faces[directions];
};

const Map& WilsonHop::neighbours(int direction) { return shift.map(direction % 2 ? BACKWARD : FORWARD, direction / 2); }

void WilsonHop::FreeLinks::operator()(Link* links) const { Allocator::WrenDefaultAllocator::Instance().free(links); }

void WilsonHop::orderSites(int cb)
{
  const int V = Layout::sitesOnNode();
  const auto isInterior = [V](int site) {
    for (int d = 0; d < directions; ++d)
      if (neighbours(d).sources()[site] >= V) return false;
    return true;
  };
  std::vector<int> order(rb[cb].siteTable()->begin(), rb[cb].siteTable()->end());
  const auto firstFace = std::stable_partition(order.begin(), order.end(), isInterior);

  Checkerboard& board = checkerboards[cb];
  board.interior = (firstFace - order.begin()) / width;
  while (order.size() % width) order.push_back(order.back()); // computed twice, to the same value
  board.sites.resize(order.size() / width);
  for (std::size_t n = 0; n < order.size(); ++n) {
    Sites& sites = board.sites[n / width];
    sites.target[n % width] = order[n];
    for (int d = 0; d < directions; ++d) sites.source[d][n % width] = neighbours(d).sources()[order[n]];
  }
}

WilsonHop::WilsonHop(const multi1d<LatticeColorMatrix>& u)
{
  for (int cb = 0; cb < 2; ++cb) orderSites(cb);
  const std::size_t packs = checkerboards[0].sites.size() + checkerboards[1].sites.size();
  links.reset(
      static_cast<Link*>(Allocator::WrenDefaultAllocator::Instance().allocate(packs * directions * sizeof(Link))));
  checkerboards[0].links = links.get();
  checkerboards[1].links = links.get() + checkerboards[0].sites.size() * directions;

  for (int d = 0; d < directions; ++d) {
    const LatticeColorMatrix hop = d % 2 ? LatticeColorMatrix(shift(adj(u[d / 2]), BACKWARD, d / 2)) : u[d / 2];
    for (const Checkerboard& board : checkerboards)
      for (std::size_t n = 0; n < board.sites.size(); ++n)
        for (int k = 0; k < width; ++k) {
          const auto& matrix = hop.elem(board.sites[n].target[k]).elem();
          for (int i = 0; i < Nc; ++i)
            for (int j = 0; j < Nc; ++j) board.links[n * directions + d][Nc * j + i].set(k, matrix.elem(i, j));
        }
  }
}

// finish(target sites, D psi there) for every site of the checkerboard.
template <int isign, class Finish> void WilsonHop::run(const LatticeFermion& psi, int cb, const Finish& finish) const
{
  static const double zeros[halfSpinor] = {};
  const double* const local = numbersOf(psi.elem(0));
  const int V = Layout::sitesOnNode();
  const Checkerboard& board = checkerboards[cb];

  Halo halo;
  halo.send<isign>(psi, cb == 0 ? Receivers::even : Receivers::odd);

  const auto compute = [&](int first, int last) {
    for (int n = first; n < last; ++n) {
      const Sites& sites = board.sites[n];
      const Link* const u = board.links + long(n) * directions;
      Pack chi[12] = {};
      forEachDirection([&](auto d) __attribute__((always_inline)) {
        // What another node sent is projected already: with a lower half of zeros the projection leaves it as it is.
        const double *upper[width], *lower[width];
        for (int k = 0; k < width; ++k) {
          const long s = sites.source[d][k];
          upper[k] = s < V ? local + s * spinor : halo.received[d] + (s - V) * halfSpinor;
          lower[k] = s < V ? upper[k] + halfSpinor : zeros;
        }
        addHop<d / 2, projection(d, isign)>(u[d], upper, lower, chi);
      });
      finish(sites.target, chi);
    }
  };
  compute(0, board.interior);
  halo.wait();
  compute(board.interior, board.sites.size());
}

void WilsonHop::apply(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, int cb) const
{
  const auto finish = [&chi](const int(&target)[width], const Pack* x) {
    double* site[width];
    for (int k = 0; k < width; ++k) site[k] = numbersOf(chi.elem(target[k]));
    Pack::template store<12>(site, x);
  };
  isign == PLUS ? run<PLUS>(psi, cb, finish) : run<MINUS>(psi, cb, finish);
}

void WilsonHop::apply(LatticeFermion& chi, double a, const LatticeFermion& phi, double b, const LatticeFermion& psi,
                      PlusMinus isign, int cb) const
{
  const auto finish = [&, a, b](const int(&target)[width], const Pack* x) {
    const double* from[width];
    double* to[width];
    for (int k = 0; k < width; ++k) {
      from[k] = numbersOf(phi.elem(target[k]));
      to[k] = numbersOf(chi.elem(target[k]));
    }
    Pack y[12];
    Pack::template load<12>(from, y);
    for (int k = 0; k < 12; ++k) y[k] = a * y[k] + b * x[k];
    Pack::template store<12>(to, y);
  };
  isign == PLUS ? run<PLUS>(psi, cb, finish) : run<MINUS>(psi, cb, finish);
}
} // namespace Kestrel
