// The propagator of the Wilson action on a small lattice from its definition alone: the matrix as a table of numbers,
// solved by elimination. Every process holds all of it.
#pragma once

#include "boundcond.h"

#include <array>
#include <complex>
#include <vector>

namespace dense {
using Number = std::complex<double>;
using SpinColorMatrix = std::array<std::array<Number, 12>, 12>; // index 3 spin + color

inline int siteNumber(const Kestrel::Coords& x)
{
  const auto& L = Kestrel::Layout::lattSize();
  return x[0] + L[0] * (x[1] + L[1] * (x[2] + L[2] * x[3]));
}

// The links of all processes: entry ((4 site + mu) 3 + a) 3 + b.
inline std::vector<Number> allLinks(const Kestrel::GaugeField& u)
{
  std::vector<Number> links(36 * Kestrel::Layout::vol());
  Kestrel::Layout::forEachSite([&](int i, const Kestrel::Coords& x) {
    for (int mu = 0; mu < 4; ++mu)
      for (int a = 0; a < 3; ++a)
        for (int b = 0; b < 3; ++b) {
          const auto& z = u[mu].elem(i).elem().elem(a, b);
          links[((4 * siteNumber(x) + mu) * 3 + a) * 3 + b] = {z.real(), z.imag()};
        }
  });
  Wren::Internal::globalSumArray(reinterpret_cast<double*>(links.data()), 2 * static_cast<int>(links.size()));
  return links;
}

// A X = B for B the last columns of the rows of A; X takes their place.
inline void eliminate(std::vector<std::vector<Number>>& A)
{
  const std::size_t N = A.size(), width = A[0].size();
  for (std::size_t k = 0; k < N; ++k) {
    std::size_t pivot = k;
    for (std::size_t i = k; i < N; ++i)
      if (std::abs(A[i][k]) > std::abs(A[pivot][k])) pivot = i;
    std::swap(A[k], A[pivot]);
    for (std::size_t j = width; j-- > k;) A[k][j] /= A[k][k];
    for (std::size_t i = 0; i < N; ++i) {
      const Number f = A[i][k];
      if (i == k || f == 0.0) continue;
      for (std::size_t j = k; j < width; ++j) A[i][j] -= f * A[k][j];
    }
  }
}

// S(x, y) for all sites x by siteNumber, where M S = 1 and
//   M = mass + 4 - 1/2 sum_mu ((1 - gamma_mu) U_mu(x) to x + mu, and (1 + gamma_mu) U_mu(x - mu)^+ to x - mu).
inline std::vector<SpinColorMatrix> wilsonPropagator(const Kestrel::GaugeField& u, double mass, int boundaryInTime,
                                                     const Kestrel::Coords& y)
{
  const auto& L = Kestrel::Layout::lattSize();
  const std::vector<Number> links = allLinks(u);
  const std::size_t N = 12 * Kestrel::Layout::vol();
  std::vector<std::vector<Number>> M(N, std::vector<Number>(N + 12));
  const Number powers[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};

  Kestrel::Coords x;
  for (x[3] = 0; x[3] < L[3]; ++x[3])
    for (x[2] = 0; x[2] < L[2]; ++x[2])
      for (x[1] = 0; x[1] < L[1]; ++x[1])
        for (x[0] = 0; x[0] < L[0]; ++x[0]) {
          const int here = siteNumber(x);
          for (int k = 0; k < 12; ++k) M[12 * here + k][12 * here + k] += mass + 4;
          for (int mu = 0; mu < 4; ++mu) {
            Kestrel::Coords next = x;
            next[mu] = (x[mu] + 1) % L[mu];
            const double half = mu == 3 && next[3] == 0 ? -0.5 * boundaryInTime : -0.5;
            const int there = siteNumber(next);
            const auto& gamma = Wren::gammaOfDirection[mu];
            for (int s = 0; s < 4; ++s)
              for (int a = 0; a < 3; ++a)
                for (int b = 0; b < 3; ++b) {
                  const Number U = links[((4 * here + mu) * 3 + a) * 3 + b], g = powers[gamma.power[s]];
                  const int r = gamma.column[s];
                  M[12 * here + 3 * s + a][12 * there + 3 * s + b] += half * U;
                  M[12 * here + 3 * s + a][12 * there + 3 * r + b] -= half * g * U;
                  M[12 * there + 3 * s + b][12 * here + 3 * s + a] += half * std::conj(U);
                  M[12 * there + 3 * s + b][12 * here + 3 * r + a] += half * g * std::conj(U);
                }
          }
        }
  for (int k = 0; k < 12; ++k) M[12 * siteNumber(y) + k][N + k] = 1;
  eliminate(M);

  std::vector<SpinColorMatrix> S(Kestrel::Layout::vol());
  for (std::size_t i = 0; i < N; ++i)
    for (int k = 0; k < 12; ++k) S[i / 12][i % 12][k] = M[i][N + k];
  return S;
}
} // namespace dense
