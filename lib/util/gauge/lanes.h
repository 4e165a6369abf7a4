// Eight sites at once, one in each lane of the vector registers. For site functions in which every step waits for the
// last one: written for any number type, they then cost an eighth.
#pragma once

#include "kestrel.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace Kestrel {
typedef double Lanes __attribute__((vector_size(64)));
inline constexpr int laneCount = 8;

WREN_INLINE double squareRoot(double x) { return std::sqrt(x); }
WREN_INLINE Lanes squareRoot(const Lanes& x)
{
  Lanes r;
  for (int l = 0; l < laneCount; ++l) r[l] = std::sqrt(x[l]);
  return r;
}

// The sites of the lanes. Lanes beyond `count` repeat the last site.
struct LaneSites
{
  std::array<int, laneCount> site;
  int count;
};

// f(sites) for all sites of the subset, in their order.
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

// Rows become columns.
WREN_INLINE void transpose(std::array<Lanes, laneCount>& rows)
{
  const auto exchange = [&rows](int distance, auto low, auto high) {
    for (int i = 0; i < laneCount; ++i)
      if (!(i & distance)) {
        const Lanes a = rows[i], b = rows[i + distance];
        rows[i] = low(a, b);
        rows[i + distance] = high(a, b);
      }
  };
#define KESTREL_SHUFFLE(...) [](const Lanes& a, const Lanes& b) { return __builtin_shufflevector(a, b, __VA_ARGS__); }
  exchange(1, KESTREL_SHUFFLE(0, 8, 2, 10, 4, 12, 6, 14), KESTREL_SHUFFLE(1, 9, 3, 11, 5, 13, 7, 15));
  exchange(2, KESTREL_SHUFFLE(0, 1, 8, 9, 4, 5, 12, 13), KESTREL_SHUFFLE(2, 3, 10, 11, 6, 7, 14, 15));
  exchange(4, KESTREL_SHUFFLE(0, 1, 2, 3, 8, 9, 10, 11), KESTREL_SHUFFLE(4, 5, 6, 7, 12, 13, 14, 15));
#undef KESTREL_SHUFFLE
}

// The 18 numbers of a matrix in three runs of eight, of which the last two overlap.
inline constexpr int runs[] = {0, 8, 10};

// at(l) is the matrix for lane l.
template <class F> WREN_INLINE ColorMatrixOf<Lanes> load(F at)
{
  ColorMatrixOf<Lanes> u;
  for (const int first : runs) {
    std::array<Lanes, laneCount> numbers;
    for (int l = 0; l < laneCount; ++l) std::memcpy(&numbers[l], numbersOf(at(l)) + first, sizeof(Lanes));
    transpose(numbers);
    for (int k = 0; k < laneCount; ++k) numbersOf(u)[first + k] = numbers[k];
  }
  return u;
}
WREN_INLINE ColorMatrixOf<Lanes> load(const LatticeColorMatrix& f, const LaneSites& lanes)
{
  return load([&](int l) -> const auto& { return f.elem(lanes.site[l]); });
}

WREN_INLINE void store(const ColorMatrixOf<Lanes>& u, LatticeColorMatrix& f, const LaneSites& lanes)
{
  for (const int first : runs) {
    std::array<Lanes, laneCount> numbers;
    for (int k = 0; k < laneCount; ++k) numbers[k] = numbersOf(u)[first + k];
    transpose(numbers);
    for (int l = 0; l < laneCount; ++l)
      std::memcpy(numbersOf(f.elem(lanes.site[l])) + first, &numbers[l], sizeof(Lanes));
  }
}
} // namespace Kestrel
