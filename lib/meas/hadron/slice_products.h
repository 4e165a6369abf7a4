// Contractions that leave many indices open. Summed over a slice, each is one product of two matrices,
//
//   C(row, column) = sum over sites x and terms k of  A(x; row, k) phase(x) B(x; k, column),
//
// and runs as one: no field is formed for an entry of C. The phase is applied one direction after the other, to sites,
// to lines and to planes, so the product is taken once for each value of one component and not for each momentum.
#pragma once

#include "meas/hadron/propagator_lanes.h"
#include "util/ft/sftmom.h"
#include "wren_lanefield.h"

#include <map>
#include <memory>

namespace Kestrel {
template <int rows, int terms, int columns> class SliceProducts
{
public:
  using Left = LaneComplex[rows][terms];

  // Multiplies two matrices A(x) and B(x) at every site x and sums the products over each time slice, with the phase of
  // each momentum. Two functions supply the matrices: left(A, sites) fills in A for several sites at once, and
  // right(site, row, column) returns one element of B. Collective.
  template <class FillLeft, class Right>
  SliceProducts(const SftMom& phases, FillLeft left, Right right)
      : Lt(phases.numSlices()), sums(poolArray<Block>(phases.numMomenta() * Lt))
  {
    for (std::size_t n = 0; n < phases.numMomenta() * Lt; ++n) sums[n] = {};
    const std::vector<SftMom::WaveProduct> waves = phases.waveProducts();
    if (waves.empty()) return;

    const multi1d<int>& S = Layout::subgridLattSize();
    Coords directions{0, 1, 2, 3};
    std::ranges::stable_sort(directions, std::greater(), [&](int mu) { return waves[0].along[mu] ? S[mu] : 0; });
    // The node's two longest directions within a slice. Summing along them first leaves the fewest partial sums.
    const int a = directions[0], b = directions[1];

    std::map<const PlaneWave*, PlaneSums> planes; // by the wave along a
    for (const auto& wave : waves) planes[wave.along[a]][wave.along[b]];
    const auto factors = std::make_unique<Factors>();

    const auto addSites = [&](Coords x, int count) { // of one line, from x on
      const int first = x[a];
      LaneSites lanes{{}, count};
      for (int l = 0; l < laneCount; ++l) {
        x[a] = first + std::min(l, count - 1);
        lanes.site[l] = Layout::localIndex(x);
      }
      left(factors->left, lanes);
      for (auto& [wave, plane] : planes) {
        for (int l = 0; l < count; ++l) {
          const Number z = (*wave)[first + l];
          for (int k = 0; k < terms; ++k)
            for (int j = 0; j < columns; ++j) factors->right[l][k][j] = z * right(lanes.site[l], k, j);
        }
        addProduct(plane, x[b], *factors, count);
      }
    };

    Layout::forEachSite([&](int, const Coords& corner) {
      if (corner[a] % S[a] != 0 || corner[b] % S[b] != 0) return;
      for (Coords x = corner; x[b] < corner[b] + S[b]; ++x[b])
        for (x[a] = corner[a]; x[a] < corner[a] + S[a]; x[a] += laneCount)
          addSites(x, std::min(laneCount, corner[a] + S[a] - x[a]));

      for (const auto& [m, weight, along] : waves) {
        Number z(weight, 0);
        int t = 0;
        for (const int mu : {directions[2], directions[3]})
          if (along[mu])
            z = z * (*along[mu])[corner[mu]];
          else
            t = corner[mu];
        addBlock(sums[m * Lt + t], z, planes[along[a]][along[b]]);
      }
      for (auto& [wave, plane] : planes)
        for (auto& [across, block] : plane) block = {};
    });

    for (int m = 0; m < phases.numMomenta(); ++m)
      Internal::globalSumArray(&sums[m * Lt].entry[0].real(), 2 * rows * columns * Lt);
  }

  Complex operator()(int momentum, int slice, int row, int column) const
  {
    return Complex(scalar(scalar(sums[momentum * Lt + slice].entry[row * columns + column])));
  }

private:
  using Number = RComplex<double>;
  struct alignas(Lanes) Block
  {
    Number entry[rows * columns];
  };
  using PlaneSums = std::map<const PlaneWave*, Block>; // by the wave along direction b
  struct Factors
  {
    Left left;
    Number right[laneCount][terms][columns];
  };

  static constexpr int width = complexLaneCount;

  static WREN_INLINE void add(Number* sum, const Number& z, const ComplexLanes& value)
  {
    (ComplexLanes::load(sum) + RowSum(z, value).value()).store(sum);
  }

  static void addBlock(Block& sum, const Number z, const Block& block)
  {
    for (int n = 0; n < rows * columns; n += width) add(&sum.entry[n], z, ComplexLanes::load(&block.entry[n]));
  }

  // The size of a tile, a block of the product matrix whose sums stay in the vector registers: tileRows rows and
  // tilePacks * complexLaneCount columns.
  static constexpr int tileRows = laneCount == 8 ? 4 : 2, tilePacks = columns % (3 * width) == 0 ? 3 : 2;
  static_assert(rows % tileRows == 0 && columns % (tilePacks * width) == 0);

  // Sums the matrix products f.left f.right over sites with the same coordinate y, and adds the result to every entry
  // of plane, times the entry's phase at y.
  static void addProduct(PlaneSums& plane, int y, const Factors& f, int sites)
  {
    const auto forTile = [](const auto& step) WREN_INLINE_LAMBDA {
      unrolled<tileRows * tilePacks>([&](auto n) WREN_INLINE_LAMBDA { step(n / tilePacks, n % tilePacks); });
    };
    std::vector<std::pair<Number, Number*>> targets;
    for (auto& [across, block] : plane) targets.emplace_back((*across)[y], block.entry);

    for (int i = 0; i < rows; i += tileRows)
      for (int j = 0; j < columns; j += tilePacks * width) {
        RowSum<ComplexLanes> tile[tileRows][tilePacks];
        for (int l = 0; l < sites; ++l)
#pragma GCC unroll 1
          for (int k = 0; k < terms; ++k)
            forTile([&](int r, int p) WREN_INLINE_LAMBDA {
              const LaneComplex& z = f.left[i + r][k];
              tile[r][p].add({z.real()[l], z.imag()[l]}, ComplexLanes::load(&f.right[l][k][j + p * width]));
            });
        for (const auto& target : targets) {
          const Number z = target.first;
          Number* const C = target.second + i * columns + j;
          forTile([&](int r, int p) WREN_INLINE_LAMBDA { add(C + r * columns + p * width, z, tile[r][p].value()); });
        }
      }
  }

  const std::size_t Lt;
  const PoolArray<Block> sums; // by momentum and slice; the pool hands the next hadron the same pages
};
} // namespace Kestrel
