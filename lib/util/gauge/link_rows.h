// A colour matrix as three rows in vector registers, for chains of products that grow to the left.
#pragma once

#include "util/gauge/su3_site.h"

namespace Kestrel {
class LinkRows
{
  // Whether a vector register holds four complex numbers. Then each row of three takes one register, with a place
  // unused.
  static constexpr bool wide = complexLaneCount == 4;
  using Row = std::conditional_t<wide, ComplexLanes, ColorRow>;

public:
  LinkRows() = default; // zero

  WREN_INLINE explicit LinkRows(const ColorMatrixSite& a) : rows{pick<0, 1, 2>(a), pick<3, 4, 5>(a), pick<6, 7, 8>(a)}
  {
  }

  static WREN_INLINE LinkRows adjointOf(const ColorMatrixSite& a)
  {
    return {conj(pick<0, 3, 6>(a)), conj(pick<1, 4, 7>(a)), conj(pick<2, 5, 8>(a))};
  }

  WREN_INLINE ColorMatrixSite matrix() const
  {
    ColorMatrixSite a;
    for (int r = 0; r < Nc; ++r) storeRow(rows[r], &a.elem().elem(r, 0));
    return a;
  }

  friend WREN_INLINE LinkRows operator+(const LinkRows& a, const LinkRows& b)
  {
    return {a.rows[0] + b.rows[0], a.rows[1] + b.rows[1], a.rows[2] + b.rows[2]};
  }
  friend WREN_INLINE LinkRows operator*(double s, const LinkRows& b)
  {
    return {s * b.rows[0], s * b.rows[1], s * b.rows[2]};
  }

  // Returns a times this matrix.
  WREN_INLINE LinkRows after(const ColorMatrixSite& a) const
  {
    const RComplex<double>* const z = &a.elem().elem(0, 0);
    return {combine(z, 1).value(), combine(z + Nc, 1).value(), combine(z + 2 * Nc, 1).value()};
  }
  // Returns a^+ times this matrix.
  WREN_INLINE LinkRows afterAdjoint(const ColorMatrixSite& a) const
  {
    const RComplex<double>* const z = &a.elem().elem(0, 0);
    return {combine(z, Nc).valueOfConj(), combine(z + 1, Nc).valueOfConj(), combine(z + 2, Nc).valueOfConj()};
  }

private:
  WREN_INLINE LinkRows(const Row& a, const Row& b, const Row& c) : rows{a, b, c} {}

  WREN_INLINE RowSum<Row> combine(const RComplex<double>* factors, int stride) const
  {
    RowSum<Row> sum(factors[0], rows[0]);
    sum.add(factors[stride], rows[1]);
    sum.add(factors[2 * stride], rows[2]);
    return sum;
  }

  // Loads three entries of a matrix as a row: i, j and k, numbered from 0 to 8 row by row. Reads no memory beyond the
  // matrix.
  template <int i, int j, int k, class R = Row> static WREN_INLINE R pick(const ColorMatrixSite& a)
  {
    const RComplex<double>* const z = &a.elem().elem(0, 0);
    if constexpr (!wide)
      return R(z[i], z[j], z[k]);
    else if constexpr (k == i + 2 && k < 8)
      return R::load(z + i);
    else {
      constexpr int first = std::min(i, 5); // the second register ends with entry k
      return {shuffled<laneOf<i - first, j - first>>(R::load(z + first).numbers, R::load(z + k - 3).numbers)};
    }
  }
  // Returns where a row's n-th double is among 8 loaded complex numbers. The row is number i, j and the last.
  template <int i, int j> static constexpr int laneOf(int n) { return 2 * (n < 2 ? i : n < 4 ? j : 7) + n % 2; }

  static WREN_INLINE void storeRow(const ColorRow& row, RComplex<double>* z) { row.store(z); }
  template <int n> static WREN_INLINE void storeRow(const ComplexPack<n>& row, RComplex<double>* z)
  {
    std::memcpy(&z->real(), &row, Nc * sizeof *z);
  }

  Row rows[Nc]{};
};
} // namespace Kestrel
