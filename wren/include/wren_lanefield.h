// Several fields of one type side by side in vector registers, each in a lane of its own: a propagator's columns, the
// slices of a fifth dimension. A register has complexLaneCount lanes; what does not fit forms further groups of lanes.
// Lanes left over hold zeros.
#pragma once

#include "wren_default_allocator.h"
#include "wren_lanes.h"
#include "wren_parscalar_specific.h"
#include "wren_subset.h"
#include "wren_types.h"

#include <algorithm>
#include <memory>
#include <span>
#include <vector>

namespace Wren {
// The values of several fields at one site, n complex numbers for each field. element[k] is a vector register that
// holds number k of every field, each as its real and imaginary part side by side.
template <int n> struct LaneVector
{
  static constexpr int size = n;
  ComplexLanes element[n];

  WREN_INLINE ComplexLanes& operator[](int k) { return element[k]; }
  WREN_INLINE const ComplexLanes& operator[](int k) const { return element[k]; }

  // Makes the vector whose element k is f(k).
  template <class F> static WREN_INLINE LaneVector of(const F& f)
  {
    LaneVector x;
    unrolled<n>([&](int k) WREN_INLINE_LAMBDA { x[k] = f(k); });
    return x;
  }
  // Copies element by element, since a copy of the whole would go through the stack.
  WREN_INLINE LaneVector& operator=(const LaneVector& x)
  {
    unrolled<n>([&](int k) WREN_INLINE_LAMBDA { element[k].numbers = x[k].numbers; });
    return *this;
  }
  LaneVector() = default; // undefined values, but LaneVector{} is zero
  LaneVector(const LaneVector&) = default;

  friend WREN_INLINE LaneVector operator+(const LaneVector& a, const LaneVector& b)
  {
    return of([&](int k) WREN_INLINE_LAMBDA { return a[k] + b[k]; });
  }
  friend WREN_INLINE LaneVector operator-(const LaneVector& a, const LaneVector& b)
  {
    return of([&](int k) WREN_INLINE_LAMBDA { return a[k] - b[k]; });
  }
  friend WREN_INLINE LaneVector operator*(double a, const LaneVector& b)
  {
    return of([&](int k) WREN_INLINE_LAMBDA { return a * b[k]; });
  }
  friend WREN_INLINE LaneVector operator*(const Lanes& a, const LaneVector& b) // a factor for each field
  {
    return of([&](int k) WREN_INLINE_LAMBDA { return a * b[k]; });
  }
  // The squared norm of each field in x, as two numbers to add: for field f, lane 2 f has the real parts' share and
  // lane 2 f + 1 the imaginary parts'.
  friend WREN_INLINE Lanes squares(const LaneVector& x)
  {
    Lanes chain[3] = {};
    unrolled<n>([&](int k) WREN_INLINE_LAMBDA { chain[k % 3] += x[k].numbers * x[k].numbers; });
    return chain[0] + chain[1] + chain[2];
  }
};
using LaneSpinor = LaneVector<Ns * Nc>; // spin s and colour c at 3 s + c
using LaneHalfSpinor = LaneVector<2 * Nc>;

constexpr int laneGroups(int lanes) { return (lanes + complexLaneCount - 1) / complexLaneCount; }

// One real number for each field in a LaneField, such as a factor for the field or its squared norm.
class LaneReals
{
public:
  explicit LaneReals(int lanes) : count(lanes), groups(laneGroups(lanes)) {} // zeros
  explicit LaneReals(const std::vector<double>& factors) : LaneReals(factors.size())
  {
    for (int k = 0; k < 2 * count; ++k) groups[k / laneCount][k % laneCount] = factors[k / 2];
  }
  WREN_INLINE Lanes& operator[](int group) { return groups[group]; }
  WREN_INLINE const Lanes& operator[](int group) const { return groups[group]; }

  // Adds up the nodes' partial sums over sites, and returns one total for each field. Collective.
  std::vector<double> globalSums() const
  {
    std::vector<double> sums(count);
    for (int k = 0; k < 2 * count; ++k) sums[k / 2] += groups[k / laneCount][k % laneCount];
    Internal::globalSumArray(sums.data(), count);
    return sums;
  }

private:
  int count;
  std::vector<Lanes> groups;
};

// Gives memory back to the allocator of the lattice fields.
struct BackToPool
{
  void operator()(void* block) const { Allocator::WrenDefaultAllocator::Instance().free(block); }
};
template <class S> using PoolArray = std::unique_ptr<S[], BackToPool>;
template <class S> PoolArray<S> poolArray(std::size_t n)
{
  return PoolArray<S>(static_cast<S*>(Allocator::WrenDefaultAllocator::Instance().allocate(n * sizeof(S))));
}

// Several fields of type T, such as LatticeFermion, interleaved in memory so that one vector instruction works on
// several at once. Has values only on the sites of one subset.
template <class T> class LaneField
{
public:
  using Site = LaneVector<numbers<std::remove_cvref_t<decltype(std::declval<T>().elem(0))>> / 2>;

  // Makes fields with undefined values. Cheap enough for a temporary in every application of an operator.
  LaneField(const OrderedSubset& s, int lanes)
      : sites(s), first(s.start()), laneTotal(lanes), groupCount(laneGroups(lanes)),
        values(poolArray<Site>(std::size_t(s.end() - s.start() + 1) * groupCount))
  {
  }
  LaneField(const OrderedSubset& s, std::span<const T> fields) : LaneField(s, fields.size()) { pack(fields); }

  const OrderedSubset& subset() const { return sites; }
  int lanes() const { return laneTotal; }
  int groups() const { return groupCount; }

  // The values at one site of one group of fields: fields 0 to complexLaneCount - 1 form group 0, and so on. `site` is
  // the site's number on this node.
  WREN_INLINE Site& operator()(long site, int group) { return values[(site - first) * groupCount + group]; }
  WREN_INLINE const Site& operator()(long site, int group) const { return values[(site - first) * groupCount + group]; }

  // Calls f(site, group) for every site and every group of complexLaneCount fields, which share vector registers.
  template <class F> WREN_INLINE void forEach(const F& f) const
  {
    for (int site = first, last = sites.end(); site <= last; ++site)
      for (int group = 0; group < groupCount; ++group) f(site, group);
  }

  // Copies fields in, each into its lane of the vector registers, on the sites of the subset.
  void pack(std::span<const T> fields)
  {
    forEach([&](int site, int group) {
      Site& x = (*this)(site, group);
      if (lanesIn(group) < complexLaneCount) x = Site{};
      for (int l = 0; l < lanesIn(group); ++l) {
        const double* const z = numbersOf(fields[group * complexLaneCount + l].elem(site));
        for (int k = 0; k < Site::size; ++k) std::memcpy(placeOf(x[k], l), z + 2 * k, 2 * sizeof(double));
      }
    });
  }
  // Copies the values back into separate fields, only on the sites of the subset.
  void unpack(std::span<T> fields) const
  {
    forEach([&](int site, int group) {
      Site x = (*this)(site, group);
      for (int l = 0; l < lanesIn(group); ++l) {
        double* const z = numbersOf(fields[group * complexLaneCount + l].elem(site));
        for (int k = 0; k < Site::size; ++k) std::memcpy(z + 2 * k, placeOf(x[k], l), 2 * sizeof(double));
      }
    });
  }

private:
  int lanesIn(int group) const { return std::min(complexLaneCount, laneTotal - group * complexLaneCount); }
  static double* placeOf(ComplexLanes& z, int lane) { return reinterpret_cast<double*>(&z) + 2 * lane; }

  OrderedSubset sites;
  int first, laneTotal, groupCount;
  PoolArray<Site> values;
};
using LaneFermion = LaneField<LatticeFermion>;
using LaneStaggeredFermion = LaneField<LatticeStaggeredFermion>;
} // namespace Wren
