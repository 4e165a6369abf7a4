// Quark fields for the tests of hadrons, and their correlators read back from the output.
#pragma once

#include "test_frame.h"
#include "test_gauge.h"

#include "util/ft/sftmom.h"

#include <complex>

using Number = std::complex<double>;
using Numbers = std::vector<Number>;

inline LatticePropagator randomQuark()
{
  LatticePropagator S;
  gaussian(S);
  return S;
}

inline multi1d<int> site(int x, int y, int z, int t) { return toArray({x, y, z, t}); }

// What write(xml) writes, as a document with the root "out".
template <class Write> XMLReader written(Write write)
{
  XMLBufferWriter xml;
  push(xml, "out");
  write(xml);
  pop(xml);
  return XMLReader(xml);
}

inline Numbers correlator(XMLReader& xml, const std::string& path)
{
  multi1d<Complex> corr;
  read(xml, path, corr);
  Numbers numbers;
  for (const Complex& z : corr) numbers.emplace_back(z.elem().elem().elem().real(), z.elem().elem().elem().imag());
  return numbers;
}
// Of entry n and momentum k in a group of mesons or baryons.
inline Numbers correlator(XMLReader& xml, const std::string& group, int n, int k, const std::string& name)
{
  return correlator(xml,
                    group + "/elem[" + std::to_string(n + 1) + "]/momenta/elem[" + std::to_string(k + 1) + "]/" + name);
}

// The sum over each slice with the phase of p, one site after the other, from slice t0 on.
inline Numbers phaseSum(const LatticeComplex& f, const multi1d<int>& p, const multi1d<int>& origin, int dir, int t0)
{
  const auto& L = Layout::lattSize();
  Numbers sums(L[dir]);
  Layout::forEachSite([&](int i, const Coords& x) {
    double angle = 0;
    for (int mu = 0, c = 0; mu < Nd; ++mu)
      if (mu != dir) angle += twopi * p[c++] * (x[mu] - origin[mu]) / L[mu];
    const auto& z = f.elem(i).elem().elem();
    sums[(x[dir] - t0 + L[dir]) % L[dir]] += std::polar(1.0, angle) * Number(z.real(), z.imag());
  });
  Wren::Internal::globalSumArray(reinterpret_cast<double*>(sums.data()), 2 * L[dir]);
  return sums;
}

template <class T> void expectNear(const std::vector<T>& found, const std::vector<T>& expected, double tolerance)
{
  ASSERT_EQ(found.size(), expected.size());
  for (std::size_t t = 0; t < found.size(); ++t) EXPECT_LT(std::abs(found[t] - expected[t]), tolerance) << "at " << t;
}

// Gauge covariance: quarks from one site, and the links between them, in another gauge.
struct GaugeTransformation
{
  LatticeColorMatrix g = randomSU3();
  ColorMatrix atSource = zero;

  GaugeTransformation()
  {
    Layout::forEachSite([this](int i, const Coords& x) {
      if (x == Coords{}) atSource.elem() = g.elem(i);
    });
    Wren::Internal::globalSumArray(numbersOf(atSource.elem()), 18);
  }

  LatticePropagator operator()(const LatticePropagator& S) const { return g * S * adj(atSource); }
  multi1d<LatticeColorMatrix> operator()(const multi1d<LatticeColorMatrix>& u) const
  {
    multi1d<LatticeColorMatrix> v(Nd);
    for (int mu = 0; mu < Nd; ++mu) v[mu] = g * u[mu] * adj(shift(g, FORWARD, mu));
    return v;
  }
};
