// Computes several sites at once, one in each lane of a vector register. For functions of a site in which every step
// waits for the one before: written for any number type, they do laneCount sites in the time of one.
#pragma once

#include "wren_lanes.h"
#include "wren_subset.h"
#include "wren_types.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Wren {
WREN_INLINE double squareRoot(double x) { return std::sqrt(x); }
WREN_INLINE Lanes squareRoot(const Lanes& x)
{
  Lanes r;
  for (int l = 0; l < laneCount; ++l) r[l] = std::sqrt(x[l]);
  return r;
}

// The sites that are computed at once, one in each lane of a vector register. Lanes from `count` on repeat the last
// site.
struct LaneSites
{
  std::array<int, laneCount> site;
  int count;
};

// Calls f for all sites of the subset in their order, with as many at once as a vector register has lanes.
template <class F> void forEachSiteInLanes(const Subset& s, F f)
{
  const bool ordered = s.hasOrderedRep();
  const int* const table = ordered ? nullptr : s.siteTable()->begin();
  const int sites = ordered ? s.end() - s.start() + 1 : s.numSiteTable();
  for (int first = 0; first < sites; first += laneCount) {
    LaneSites lanes{{}, std::min(laneCount, sites - first)};
    for (int l = 0; l < laneCount; ++l) {
      const int n = first + std::min(l, lanes.count - 1);
      lanes.site[l] = ordered ? s.start() + n : table[n];
    }
    f(lanes);
  }
}

// Tells transpose(), which mixes two rows at a time, where to find element k of new row `half`, 0 or 1: an index into
// the old rows, joined end to end.
template <int block, int half> constexpr int afterExchange(int k)
{
  return (k & block ? laneCount + k - block : k) + half * block;
}

// Transposes a square matrix in place. Each row is one vector register. Callers leave `block` at 1.
template <int block = 1> WREN_INLINE void transpose(std::array<Lanes, laneCount>& rows)
{
  for (int i = 0; i < laneCount; ++i)
    if (!(i & block)) {
      const Lanes a = rows[i], b = rows[i + block];
      rows[i] = shuffled<afterExchange<block, 0>>(a, b);
      rows[i + block] = shuffled<afterExchange<block, 1>>(a, b);
    }
  if constexpr (2 * block < laneCount) transpose<2 * block>(rows);
}

template <class S>
concept SiteOfLanes = SiteValue<S> && std::is_same_v<Word<S>, Lanes>;

// Loads several sites into x, one into each lane of the vector registers. at(l) is the value for lane l.
template <SiteOfLanes S, class F> WREN_INLINE void load(S& x, F at)
{
  if constexpr (numbers<S> < laneCount)
    for (int k = 0; k < numbers<S>; ++k)
      for (int l = 0; l < laneCount; ++l) numbersOf(x)[k][l] = numbersOf(at(l))[k];
  else
    for (int run = 0; run < numbers<S>; run += laneCount) {
      const int first = std::min(run, numbers<S> - laneCount);
      std::array<Lanes, laneCount> rows;
      for (int l = 0; l < laneCount; ++l) std::memcpy(&rows[l], numbersOf(at(l)) + first, sizeof(Lanes));
      transpose(rows);
      for (int k = 0; k < laneCount; ++k) numbersOf(x)[first + k] = rows[k];
    }
}
template <SiteOfLanes S, class T> WREN_INLINE void load(S& x, const OLattice<T>& f, const LaneSites& lanes)
{
  static_assert(numbers<S> == numbers<T>);
  load(x, [&](int l) -> const T& { return f.elem(lanes.site[l]); });
}

template <class F> WREN_INLINE ColorMatrixOf<Lanes> load(F at)
{
  ColorMatrixOf<Lanes> u;
  load(u, at);
  return u;
}
WREN_INLINE ColorMatrixOf<Lanes> load(const LatticeColorMatrix& f, const LaneSites& lanes)
{
  ColorMatrixOf<Lanes> u;
  load(u, f, lanes);
  return u;
}

template <SiteOfLanes S, class T> WREN_INLINE void store(const S& x, OLattice<T>& f, const LaneSites& lanes)
{
  static_assert(numbers<S> == numbers<T>);
  if constexpr (numbers<S> < laneCount)
    for (int l = 0; l < lanes.count; ++l)
      for (int k = 0; k < numbers<S>; ++k) numbersOf(f.elem(lanes.site[l]))[k] = numbersOf(x)[k][l];
  else
    for (int run = 0; run < numbers<S>; run += laneCount) {
      const int first = std::min(run, numbers<S> - laneCount);
      std::array<Lanes, laneCount> rows;
      for (int k = 0; k < laneCount; ++k) rows[k] = numbersOf(x)[first + k];
      transpose(rows);
      for (int l = 0; l < laneCount; ++l)
        std::memcpy(numbersOf(f.elem(lanes.site[l])) + first, &rows[l], sizeof(Lanes));
    }
}
} // namespace Wren
