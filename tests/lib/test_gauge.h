// Gauge fields for the tests of field utilities, and how fields are compared.
#pragma once

#include "util/gauge/expm12.h"
#include "util/gauge/reunit.h"
#include "util/gauge/taproj.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstring>

using namespace Kestrel;

inline void setLattice(int x, int y, int z, int t)
{
  Layout::setLattSize(toArray({x, y, z, t}));
  Layout::create();
}
inline void setLattice() { setLattice(8, 4, 6, 8); } // fits every grid of up to eight nodes

inline LatticeColorMatrix randomAlgebra(double scale = 1)
{
  LatticeColorMatrix a;
  gaussian(a);
  a *= Real(scale);
  taproj(a);
  return a;
}
inline LatticeColorMatrix randomSU3()
{
  LatticeColorMatrix a = randomAlgebra();
  expm12(a);
  reunit(a);
  return a;
}
inline multi1d<LatticeColorMatrix> randomGauge()
{
  multi1d<LatticeColorMatrix> u(Nd);
  for (int mu = 0; mu < Nd; ++mu) u[mu] = randomSU3();
  return u;
}

// The largest difference of two numbers at the same place, on this node.
template <class T> double maxDifference(const OLattice<T>& a, const OLattice<T>& b, const Subset& s = all)
{
  double largest = 0;
  forEachSite(s, [&](int i) {
    for (int k = 0; k < numbers<T>; ++k) {
      const double d = std::abs(double(numbersOf(a.elem(i))[k]) - double(numbersOf(b.elem(i))[k]));
      if (d > largest || std::isnan(d)) largest = d; // no number stays
    }
  });
  return largest;
}
template <class T> bool sameBits(const OLattice<T>& a, const OLattice<T>& b, const Subset& s = all)
{
  bool same = true;
  forEachSite(s, [&](int i) { same &= std::memcmp(&a.elem(i), &b.elem(i), sizeof(T)) == 0; });
  return same;
}

// A number of a field's bits, each with its place in the lattice: the same for the same field on any nodes.
template <class T> std::array<double, 4> fingerprint(const OLattice<T>& f)
{
  std::array<double, 4> sums{}; // of 16-bit numbers, so that they are exact
  Layout::forEachSite([&](int i, const Coords& x) {
    std::uint64_t h = 0;
    const auto add = [&h](std::uint64_t word) { h = (h ^ word) * 0x9E3779B97F4A7C15u, h ^= h >> 29; };
    for (int mu = 0; mu < Nd; ++mu) add(x[mu] + 1);
    for (int k = 0; k < numbers<T>; ++k) {
      std::uint64_t word = 0;
      std::memcpy(&word, &numbersOf(f.elem(i))[k], sizeof(Word<T>));
      add(word);
    }
    for (int k = 0; k < 4; ++k) sums[k] += double(h >> 16 * k & 0xffff);
  });
  Wren::Internal::globalSumArray(sums.data(), 4);
  return sums;
}

// f() on one lattice spread over the nodes in every way that its extents allow.
template <class F> void onEveryGridOf(const Coords& lattice, F f)
{
  const int n = Layout::numNodes();
  int grids = 0;
  for (int a = 1; a <= n; ++a)
    for (int b = 1; a * b <= n; ++b)
      for (int c = 1; a * b * c <= n; ++c) {
        const Coords G{a, b, c, n / (a * b * c)};
        bool fits = a * b * c * G[3] == n;
        for (int mu = 0; mu < Nd; ++mu) fits &= lattice[mu] % G[mu] == 0;
        if (!fits || lattice[0] / G[0] % 2) continue;
        ASSERT_EQ(Skua_declare_logical_topology(G.data(), Nd), Skua_SUCCESS);
        setLattice(lattice[0], lattice[1], lattice[2], lattice[3]);
        ASSERT_EQ(toCoords(Layout::logicalSize()), G);
        RNG::setrn(11);
        SCOPED_TRACE(testing::Message() << "node grid " << G[0] << " " << G[1] << " " << G[2] << " " << G[3]);
        f();
        ++grids;
      }
  ASSERT_GT(grids, 0);
}
template <class F> void onEveryNodeGrid(F f) { onEveryGridOf({8, 4, 6, 8}, f); } // the lattice of setLattice()
