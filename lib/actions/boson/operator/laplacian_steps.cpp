// Neither slices nor columns mix. So a few columns of a few slices take all their steps while they are in the cache,
// side by side in vector registers, and what is zero is left alone: a point source is 12 columns of 48 on one slice.
#include "actions/boson/operator/laplacian_steps.h"

#include "actions/boson/operator/slab.h"
#include "util/gauge/neighbors.h"
#include "wren_stencil.h"

#include <span>

namespace Kestrel {
namespace {
// The columns of one site that step together: N vectors of them. Two share the reading of the links.
template <class V, int N> struct Bundle
{
  using Vector = V;
  static constexpr int lanes = sizeof(Vector) / sizeof(double), columns = N * lanes, vectors = N;
  Vector re[Nc][N], im[Nc][N];
};
using WideBundle = Bundle<Lanes, laneCount == 8 ? 2 : 1>;        // the sums of two take 18 registers
using NarrowBundle = Bundle<Doubles<std::min(laneCount, 4)>, 1>; // a fermion

using Link = ColorMatrixOf<double>;

// A sum of links times bundles, with three real products for a complex one:
//   (a + i b)(x + i y) = ax - by + i ((a + b)(x + y) - ax - by).
// Left to itself g++ adds numbers before it spreads them over the lanes, and reads a vector anew for every use.
template <class B> struct HopSum
{
  using Vector = typename B::Vector;
  static constexpr int N = B::vectors;
  Vector ax[Nc][N]{}, by[Nc][N]{}, mixed[Nc][N]{};

  // U psi, or U^+ psi: 27 multiplications a column.
  template <bool adjoint> WREN_INLINE void add(const Link& U, const B& psi)
  {
    unrolled<Nc>([&](int d) WREN_INLINE_LAMBDA {
      Vector x[N], y[N];
      for (int n = 0; n < N; ++n) x[n] = psi.re[d][n], y[n] = psi.im[d][n], inRegisters(x[n], y[n]);
      unrolled<Nc>([&](int c) WREN_INLINE_LAMBDA {
        const RComplex<double>& z = adjoint ? U.elem().elem(d, c) : U.elem().elem(c, d);
        Vector a = z.real() - Vector{}, b = z.imag() - Vector{}; // in every lane
        inRegisters(a, b);
        if (adjoint) b = -b;
        for (int n = 0; n < N; ++n) {
          ax[c][n] += a * x[n];
          by[c][n] += b * y[n];
          mixed[c][n] += (a + b) * (x[n] + y[n]);
          inRegisters(ax[c][n], by[c][n], mixed[c][n]);
        }
      });
    });
  }

  // chi = diagonal psi + the sum
  WREN_INLINE void store(B& chi, double diagonal, const B& psi) const
  {
    unrolled<Nc * N>([&](auto k) WREN_INLINE_LAMBDA {
      constexpr int c = k / N, n = k % N;
      chi.re[c][n] = diagonal * psi.re[c][n] + (ax[c][n] - by[c][n]);
      chi.im[c][n] = diagonal * psi.im[c][n] + (mixed[c][n] - ax[c][n] - by[c][n]);
    });
  }
};

// diagonal + the sum over the hops of link times neighbour, on a slab.
struct Stencil
{
  const Slab& slab;
  int axes; // two hops each, forward first
  double diagonal;
  const Link* links; // by place and axis; one serves two hops

  // Some of the visits of a step.
  template <class B> void apply(const Slab::Halo<B>& halo, B* psi, int step, int first, int last) const
  {
    axes == Nd ? visit<Nd>(halo, psi, step, first, last) : visit<Nd - 1>(halo, psi, step, first, last);
  }

  // The one place where numbers are computed: they are the same on every node grid.
  template <int axes, class B>
  [[gnu::noinline]] void visit(const Slab::Halo<B>& halo, B* psi, int step, int first, int last) const
  {
    const int onward = 2 * axes - 2 + step % 2; // the hop to the one neighbour that is not in the cache
    for (const Slab::Visit *x = slab.visits(step) + first, *end = x + (last - first); x != end; ++x) {
      const B* const nextValue = &halo.at(psi, x[1], onward);
      const Link* const nextLinks = links + long(step % 2 ? slab.neighbors(x[1].site)[onward] : x[1].site) * axes;
      HopSum<B> sum;
      unrolled<2 * axes>([&](auto hop) WREN_INLINE_LAMBDA {
        constexpr bool backward = hop % 2;
        prefetch<sizeof(B), hop, 2 * axes>(nextValue);
        prefetch<axes * sizeof(Link), hop, 2 * axes>(nextLinks);
        const long start = backward ? slab.neighbors(x->site)[hop] : x->site;
        sum.template add<backward>(links[start * axes + hop / 2], halo.at(psi, *x, hop));
      });
      sum.store(psi[x->to], diagonal, psi[x->from]);
    }
  }
};

// Takes the steps on a slab, for one bundle of the columns after the other.
template <class B>
void stepColumns(const Stencil& stencil, const ColorColumns& field, const std::vector<int>& columns, int steps)
{
  const Slab& slab = stencil.slab;
  const PoolArray<B> psi = poolArray<B>(slab.cellCount());
  Slab::Halo<B> halo(slab);

  for (std::size_t first = 0; first < columns.size(); first += B::columns) {
    long offsets[B::vectors][B::lanes]; // spare lanes repeat the last column
    for (std::size_t k = 0; k < B::columns; ++k)
      offsets[k / B::lanes][k % B::lanes] =
          &field(0, columns[std::min(first + k, columns.size() - 1)], 0) - field.numbers;
    const auto forEachVector = [&](int step, auto f) {
      for (int i = 0; i < slab.size(); ++i) {
        const int later = std::min(i + 8, slab.size() - 1);
        const RComplex<double>* const laterNumbers = &field(slab.nodeSite(later), 0, 0) + offsets[0][0];
        B &cell = psi[slab.cell(i, step)], &laterCell = psi[slab.cell(later, step)];
        unrolled<Nc>([&](auto c) WREN_INLINE_LAMBDA {
          prefetch<sizeof(B) + sizeof(Link), c, Nc>(laterNumbers); // columns may end within a colour matrix
          prefetch<sizeof(B), c, Nc>(&laterCell);
          for (int n = 0; n < B::vectors; ++n)
            f(&field(slab.nodeSite(i), 0, c), offsets[n], cell.re[c][n], cell.im[c][n]);
        });
      }
    };

    forEachVector(0, [](const RComplex<double>* z, const long* at, auto& re, auto& im) WREN_INLINE_LAMBDA {
      typename B::Vector x{}, y{};
      unrolled<B::lanes>([&](int l) WREN_INLINE_LAMBDA { x[l] = z[at[l]].real(), y[l] = z[at[l]].imag(); });
      re = x, im = y;
    });
    for (int step = 0; step < steps; ++step) {
      halo.start(psi.get(), step);
      stencil.apply(halo, psi.get(), step, 0, slab.innerSize());
      halo.finish();
      stencil.apply(halo, psi.get(), step, slab.innerSize(), slab.size());
    }
    forEachVector(steps, [](RComplex<double>* z, const long* at, auto re, auto im) WREN_INLINE_LAMBDA {
      unrolled<B::lanes>([&](int l) WREN_INLINE_LAMBDA { z[at[l]] = RComplex<double>(re[l], im[l]); });
    });
  }
}

// Where a field is not zero, on any node.
struct Support
{
  std::vector<std::vector<int>> slices; // this node's sites of each, neighbours near each other
  std::vector<int> columns;
};

Support supportOf(const ColorColumns& field, int j_decay)
{
  const bool sliced = j_decay >= 0 && j_decay < Nd;
  const int Lt = sliced ? Layout::lattSize()[j_decay] : 1;
  std::vector<int> sliceOf(Layout::sitesOnNode());
  Layout::forEachSite([&](int i, const Coords& x) { sliceOf[i] = sliced ? x[j_decay] : 0; });

  std::vector<std::vector<int>> sites(Lt);
  std::vector<double> found(Lt + field.count); // by slice, then by column
  int columnsFound = 0;
  forEachSiteNearTheLast([&](int i) {
    const int t = sliceOf[i];
    sites[t].push_back(i);
    if (found[t] && columnsFound == field.count) return;
    const auto isZero = [](const RComplex<double>& z) { return std::abs(z.real()) + std::abs(z.imag()) == 0; };
    bool empty = true;
    for (const auto& z : std::span(&field(i, 0, 0), Nc * field.count)) empty &= isZero(z);
    if (empty) return;
    found[t] = 1;
    for (int k = 0; k < field.count; ++k)
      for (int c = 0; c < Nc && !found[Lt + k]; ++c)
        if (!isZero(field(i, k, c))) found[Lt + k] = 1, ++columnsFound;
  });
  Wren::Internal::globalSumArray(found.data(), found.size());

  Support support;
  for (int t = 0; t < Lt; ++t)
    if (found[t] && !sites[t].empty()) support.slices.push_back(std::move(sites[t]));
  for (int k = 0; k < field.count; ++k)
    if (found[Lt + k]) support.columns.push_back(k);
  return support;
}

// Thin slices go together, so that a message is worth its latency.
std::vector<std::vector<int>> joinSlices(const std::vector<std::vector<int>>& slices)
{
  constexpr std::size_t enough = 256;
  std::vector<std::vector<int>> slabs;
  for (const std::vector<int>& slice : slices) {
    if (slabs.empty() || slabs.back().size() >= enough) slabs.emplace_back();
    slabs.back().insert(slabs.back().end(), slice.begin(), slice.end());
  }
  return slabs;
}
} // namespace

void laplacianSteps(const GaugeField& u, const ColorColumns& chi, double a, double b, int steps, int j_decay)
{
  std::vector<Hop> hops;
  std::vector<Neighbors<FieldLeaf<Link>>> behind; // U_mu(x - mu), by axis
  for (int mu = 0; mu < Nd; ++mu) {
    if (mu == j_decay) continue;
    hops.insert(hops.end(), {{FORWARD, mu}, {BACKWARD, mu}});
    behind.emplace_back(u[mu], BACKWARD, mu).wait();
  }
  const int axes = behind.size();
  const auto weight = scalar(scalar(RScalar(b)));

  const Support support = supportOf(chi, j_decay);
  for (std::vector<int>& sites : joinSlices(support.slices)) {
    const Slab slab(std::move(sites), hops);
    const PoolArray<Link> links = poolArray<Link>(long(axes) * slab.sizeWithHalo());
    for (int i = 0; i < slab.size(); ++i)
      for (int d = 0; d < axes; ++d) {
        links[long(i) * axes + d] = weight * u[hops[2 * d].mu].elem(slab.nodeSite(i));
        if (const long place = slab.neighbors(i)[2 * d + 1]; place >= slab.size())
          links[place * axes + d] = weight * behind[d].at(slab.nodeSite(i));
      }

    const Stencil stencil{slab, axes, a - 2 * axes * b, links.get()};
    if (support.columns.size() > NarrowBundle::columns)
      stepColumns<WideBundle>(stencil, chi, support.columns, steps);
    else
      stepColumns<NarrowBundle>(stencil, chi, support.columns, steps);
  }
}
} // namespace Kestrel
