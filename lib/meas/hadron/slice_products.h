// Contractions that leave many indices open. Summed over a slice, each is one product of two matrices,
//
//   C(row, column) = sum over sites x and terms k of  left(x; row, k) phase(x) right(x; k, column),
//
// and runs as one: no field is formed for an entry of C.
#pragma once

#include "meas/hadron/propagator_lanes.h"
#include "util/ft/sftmom.h"

#include <memory>

namespace Kestrel {
template <int rows, int terms, int columns> class SliceProducts
{
public:
  using Left = LaneComplex[rows][terms];

  // left(Left&, const LaneSites&) fills the first factor at some sites, right(site, k, column) is the second one.
  // Collective, with one global sum a momentum.
  template <class FillLeft, class Right>
  SliceProducts(const SftMom& phases, FillLeft left, Right right)
      : sums(phases.numMomenta(), std::vector<Block>(phases.numSlices()))
  {
    const auto factors = std::make_unique<Factors>();
    for (int t = 0; t < phases.numSlices(); ++t)
      forEachSiteInLanes(phases.sliceSet()[t], [&](const LaneSites& lanes) {
        left(factors->left, lanes);
        for (int m = 0; m < phases.numMomenta(); ++m) {
          const LatticeComplex& phase = phases.phase(m);
          for (int l = 0; l < lanes.count; ++l) {
            const Number z = phase.elem(lanes.site[l]).elem().elem();
            for (int k = 0; k < terms; ++k)
              for (int j = 0; j < columns; ++j) factors->right[l][k][j] = z * right(lanes.site[l], k, j);
          }
          addProduct(sums[m][t], *factors, lanes.count);
        }
      });
    for (std::vector<Block>& blocks : sums)
      Internal::globalSumArray(&blocks[0].entry[0][0].real(), 2 * rows * columns * phases.numSlices());
  }

  Complex operator()(int momentum, int slice, int row, int column) const
  {
    return Complex(scalar(scalar(sums[momentum][slice].entry[row][column])));
  }

private:
  using Number = RComplex<double>;
  struct alignas(Lanes) Block
  {
    Number entry[rows][columns];
  };
  struct Factors
  {
    Left left;
    Number right[laneCount][terms][columns];
  };

  // A tile of C stays in the registers for all terms of all sites: two of them for each pack of columns.
  static constexpr int width = complexLaneCount;
  static constexpr int tileRows = laneCount == 8 ? 4 : 2, tilePacks = columns % (3 * width) == 0 ? 3 : 2;
  static_assert(rows % tileRows == 0 && columns % (tilePacks * width) == 0);

  static void addProduct(Block& C, const Factors& f, int sites)
  {
    for (int i = 0; i < rows; i += tileRows)
      for (int j = 0; j < columns; j += tilePacks * width) {
        RowSum<ComplexLanes> tile[tileRows][tilePacks];
        const auto forTile = [](const auto& step) WREN_INLINE_LAMBDA {
          unrolled<tileRows * tilePacks>([&](auto n) WREN_INLINE_LAMBDA { step(n / tilePacks, n % tilePacks); });
        };
        for (int l = 0; l < sites; ++l)
#pragma GCC unroll 1
          for (int k = 0; k < terms; ++k)
            forTile([&](int r, int p) WREN_INLINE_LAMBDA {
              const LaneComplex& a = f.left[i + r][k];
              tile[r][p].add({a.real()[l], a.imag()[l]}, ComplexLanes::load(&f.right[l][k][j + p * width]));
            });
        forTile([&](int r, int p) WREN_INLINE_LAMBDA {
          Number* const c = &C.entry[i + r][j + p * width];
          (ComplexLanes::load(c) + tile[r][p].value()).store(c);
        });
      }
  }

  std::vector<std::vector<Block>> sums; // by momentum and slice
};
} // namespace Kestrel
