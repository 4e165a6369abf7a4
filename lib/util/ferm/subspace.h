// Linear algebra with sets of fermion vectors, four- or five-dimensional, that reads each vector once.
#pragma once

#include "kestrel.h"

#include <complex>
#include <span>
#include <vector>

namespace Kestrel {
// A view of one fermion vector as slices: a single field, or the array of fields of a five-dimensional vector.
template <class F> struct SlicesOf : std::span<F>
{
  using std::span<F>::span;
  SlicesOf(F& field) : std::span<F>(&field, 1) {}
};
using Slices = SlicesOf<LatticeFermion>;
using ConstSlices = SlicesOf<const LatticeFermion>;

// A view of a set of fermion vectors: the fields of a multi1d, or the rows of a multi2d if they are five-dimensional.
template <class F> class VectorSetOf
{
  template <class Array> using Viewed = std::conditional_t<std::is_const_v<F>, const Array, Array>;

public:
  VectorSetOf() = default;
  VectorSetOf(F* fields, int count, int N5) : fields(fields), count(count), N5(N5) {}
  VectorSetOf(Viewed<multi1d<LatticeFermion>>& v) : VectorSetOf(v.begin(), v.size(), 1) {}
  VectorSetOf(Viewed<multi2d<LatticeFermion>>& v) : VectorSetOf(v.begin(), v.rowCount(), v.rowLength()) {}
  operator VectorSetOf<const LatticeFermion>() const requires(!std::is_const_v<F>) { return {fields, count, N5}; }

  int size() const { return count; }
  int slices() const { return N5; }
  SlicesOf<F> operator[](int i) const { return {fields + long(i) * N5, size_t(N5)}; }
  VectorSetOf first(int n) const { return {fields, n, N5}; }

private:
  F* fields = nullptr;
  int count = 0, N5 = 1;
};
using VectorSet = VectorSetOf<LatticeFermion>;
using ConstVectorSet = VectorSetOf<const LatticeFermion>;

// A piece of a fermion vector that fits into the fastest cache, so that several loops over it cost one pass over the
// memory.
struct Block
{
  static constexpr int maxSites = 16, perSite = 2 * Ns * Nc;
  int slice, site;
  int n; // the doubles in it

  template <class Vector> auto* operator()(Vector&& x) const
  {
    if constexpr (std::is_same_v<std::remove_cvref_t<Vector>, LatticeFermion>)
      return numbersOf(x.elem(site));
    else
      return numbersOf(x[slice].elem(site));
  }
};
template <class F> void forEachBlock(const OrderedSubset& s, int N5, F f)
{
  for (int slice = 0; slice < N5; ++slice)
    for (int site = s.start(); site <= s.end(); site += Block::maxSites)
      f(Block{slice, site, Block::perSite * std::min(Block::maxSites, s.end() + 1 - site)});
}

using Coefficients = std::vector<std::complex<double>>;
inline Complex toComplex(std::complex<double> z) { return cmplx(Real(z.real()), Real(z.imag())); }

// The scalar products <v_i|x_j>, stored at index j v.size() + i. Takes one global sum for all of them.
Coefficients overlaps(ConstVectorSet v, const std::vector<ConstSlices>& x, const OrderedSubset& s);
// Adds a combination of the vectors v to each x: x_j += sum over i of c[j v.size() + i] v_i.
void addCombinations(const std::vector<Slices>& x, const Coefficients& c, ConstVectorSet v, const OrderedSubset& s);
// Replaces the vectors v by combinations of them: v_j = sum over i of U[j v.size() + i] v_i.
void changeBasis(VectorSet v, const Coefficients& U, const OrderedSubset& s);

void copyVector(Slices to, ConstSlices from, const OrderedSubset& s);
} // namespace Kestrel
