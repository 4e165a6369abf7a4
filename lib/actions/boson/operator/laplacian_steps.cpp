// Neither slices nor columns mix. So a few columns of a few slices take all their steps while they are in the cache,
// side by side in vector registers, and what is zero is left alone: a point source is 12 columns of 48 on one slice.
#include "actions/boson/operator/laplacian_steps.h"

#include "actions/boson/operator/slab.h"
#include "util/gauge/neighbors.h"
#include "wren_stencil.h"

#include <span>

namespace Kestrel {
namespace {
// The columns of one site that step together: N vectors of them. Two share the links and fill the pipelines.
template <class Vector, int N> struct Bundle
{
  static constexpr int lanes = sizeof(Vector) / sizeof(double), columns = N * lanes, vectors = N;
  Vector re[Nc][N], im[Nc][N];
};
using WideBundle = Bundle<Lanes, 2>;
using NarrowBundle = Bundle<Doubles<std::min(laneCount, 4)>, 1>; // a fermion

using Link = ColorMatrixOf<double>;

// sum += U psi, or U^+ psi: 72 flops a column.
template <bool adjoint, class B> WREN_INLINE void addProduct(B& sum, const Link& U, const B& psi)
{
#pragma GCC unroll 3
  for (int d = 0; d < Nc; ++d)
#pragma GCC unroll 3
    for (int c = 0; c < Nc; ++c) {
      const RComplex<double>& z = adjoint ? U.elem().elem(d, c) : U.elem().elem(c, d);
      const double re = z.real(), im = z.imag();
      for (int n = 0; n < B::vectors; ++n) {
        const auto x = sum.re[c][n] + re * psi.re[d][n], y = sum.im[c][n] + re * psi.im[d][n];
        sum.re[c][n] = adjoint ? x + im * psi.im[d][n] : x - im * psi.im[d][n];
        sum.im[c][n] = adjoint ? y - im * psi.re[d][n] : y + im * psi.re[d][n];
      }
    }
}

// diagonal + the sum over the hops of link times neighbour, on a slab.
struct Stencil
{
  const Slab& slab;
  int axes; // two hops each, forward first
  double diagonal;
  const Link* links; // by place and axis; one serves two hops

  // The one place where numbers are computed: they are the same on every node grid.
  template <class B>
  [[gnu::noinline]] void apply(const Slab::Halo<B>& halo, const B* psi, B* chi, int first, int last) const
  {
    const int slowest = 2 * axes - 2; // the hop that leads furthest ahead in the order of the sites
    for (int i = first; i < last; ++i) {
      const int later = std::min(i + 2, last - 1);
      prefetch<sizeof(B)>(&halo.at(psi, slab.neighbors(later)[slowest], slowest)); // the one neighbour that is new
      B sum;
      for (int c = 0; c < Nc; ++c)
        for (int n = 0; n < B::vectors; ++n) {
          sum.re[c][n] = diagonal * psi[i].re[c][n];
          sum.im[c][n] = diagonal * psi[i].im[c][n];
        }
      for (int d = 0; d < axes; ++d) {
        const long ahead = slab.neighbors(i)[2 * d], behind = slab.neighbors(i)[2 * d + 1];
        prefetch<sizeof(Link)>(links + long(later) * axes + d);
        addProduct<false>(sum, links[long(i) * axes + d], halo.at(psi, ahead, 2 * d));
        addProduct<true>(sum, links[behind * axes + d], halo.at(psi, behind, 2 * d + 1));
      }
      prefetch<sizeof(B)>(chi + later);
      for (int c = 0; c < Nc; ++c)
        for (int n = 0; n < B::vectors; ++n) chi[i].re[c][n] = sum.re[c][n], chi[i].im[c][n] = sum.im[c][n];
    }
  }
};

// Takes the steps on a slab, for one bundle of the columns after the other.
template <class B>
void stepColumns(const Stencil& stencil, const ColorColumns& field, const std::vector<int>& columns, int steps)
{
  const Slab& slab = stencil.slab;
  PoolArray<B> psi = poolArray<B>(slab.size()), chi = poolArray<B>(slab.size());
  Slab::Halo<B> halo(slab);

  for (std::size_t first = 0; first < columns.size(); first += B::columns) {
    const int count = std::min<int>(B::columns, columns.size() - first);
    long offsets[B::columns];
    for (int k = 0; k < count; ++k) offsets[k] = &field(0, columns[first + k], 0) - field.numbers;
    const auto forEachNumber = [&](auto f) {
      for (int i = 0; i < slab.size(); ++i)
        for (int c = 0; c < Nc; ++c) {
          RComplex<double>* const row = &field(slab.nodeSite(i), 0, c);
          for (int k = 0; k < count; ++k)
            f(row[offsets[k]], psi[i].re[c][k / B::lanes], psi[i].im[c][k / B::lanes], k % B::lanes);
        }
    };

    if (count < B::columns) std::fill_n(psi.get(), slab.size(), B{});
    forEachNumber([](const RComplex<double>& z, auto& re, auto& im, int l) { re[l] = z.real(), im[l] = z.imag(); });
    for (int step = 0; step < steps; ++step) {
      halo.start(psi.get());
      stencil.apply(halo, psi.get(), chi.get(), 0, slab.innerSize());
      halo.finish();
      stencil.apply(halo, psi.get(), chi.get(), slab.innerSize(), slab.size());
      psi.swap(chi);
    }
    forEachNumber([](RComplex<double>& z, auto& re, auto& im, int l) { z = RComplex<double>(re[l], im[l]); });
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
