// Hadron correlators of a small lattice from their definitions alone: the Wilson matrix as a table of numbers, solved
// by elimination, and every sum over spins, colours and sites written out. Plain C++, so that it has no line in common
// with the program that it checks.
//
//   hadrons_by_hand LINKS Lx Ly Lz Lt  x y z t  MASS1 MASS2 P2
//
// LINKS holds the numbers of the links as doubles: sites with x running fastest, then direction, row, column, re and
// im. Boundaries are periodic in space and antiperiodic in time. Each line of the output is
//   mesons | baryons  NUMBER  px,py,pz  SLICE FROM SOURCE  RE  IM     and     vector | axial  NUMBER  SLICE  VALUE
#include <array>
#include <complex>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <vector>

using C = std::complex<double>;
using Color = std::array<std::array<C, 3>, 3>;
using Spin = std::array<std::array<C, 4>, 4>;
using Quark = std::array<std::array<Color, 4>, 4>; // [row spin][column spin][row colour][column colour]
using Site = std::array<int, 4>;

constexpr C i{0, 1};
constexpr double pi = 3.14159265358979323846;

Site L, source;
int volume;
std::vector<std::array<Color, 4>> links;

// Index of a site in links and in the propagators, the same order as in the file. On a 4 2 2 4
// lattice the site (1,0,1,3) gets 1 + 4 * (0 + 2 * (1 + 2 * 3)) = 57.
int number(const Site& x) { return x[0] + L[0] * (x[1] + L[1] * (x[2] + L[2] * x[3])); }
void forSites(const std::function<void(const Site&)>& f)
{
  Site x;
  for (x[3] = 0; x[3] < L[3]; ++x[3])
    for (x[2] = 0; x[2] < L[2]; ++x[2])
      for (x[1] = 0; x[1] < L[1]; ++x[1])
        for (x[0] = 0; x[0] < L[0]; ++x[0]) f(x);
}
// Wraps at the far edge in all four directions. The sign of the time boundary is not applied here;
// propagator puts it into the matrix.
Site next(Site x, int mu)
{
  x[mu] = (x[mu] + 1) % L[mu];
  return x;
}

// --- Spin matrices ---

const Spin one{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};
const Spin gammas[4] = {{{{0, 0, 0, i}, {0, 0, i, 0}, {0, -i, 0, 0}, {-i, 0, 0, 0}}},
                        {{{0, 0, 0, -1}, {0, 0, 1, 0}, {0, 1, 0, 0}, {-1, 0, 0, 0}}},
                        {{{0, 0, i, 0}, {0, 0, 0, -i}, {-i, 0, 0, 0}, {0, i, 0, 0}}},
                        {{{0, 0, 1, 0}, {0, 0, 0, 1}, {1, 0, 0, 0}, {0, 1, 0, 0}}}};

Spin operator*(const Spin& a, const Spin& b)
{
  Spin c{};
  for (int s = 0; s < 4; ++s)
    for (int t = 0; t < 4; ++t)
      for (int r = 0; r < 4; ++r) c[s][t] += a[s][r] * b[r][t];
  return c;
}
Spin operator*(C z, Spin a)
{
  for (auto& row : a)
    for (C& x : row) x *= z;
  return a;
}
Spin operator+(Spin a, const Spin& b)
{
  for (int s = 0; s < 4; ++s)
    for (int t = 0; t < 4; ++t) a[s][t] += b[s][t];
  return a;
}
// Bit mu of n puts gammas[mu] into the product, with the lowest direction leftmost. So gamma(0) is
// one, gamma(8) is the time matrix, gamma(13) is gammas[0] * gammas[2] * gammas[3] and gamma(15)
// is the product of all four. The factors anticommute, so another order would change signs.
Spin gamma(int n)
{
  Spin g = one;
  for (int mu = 0; mu < 4; ++mu)
    if (n >> mu & 1) g = g * gammas[mu];
  return g;
}

// --- Quarks ---

Quark operator*(const Spin& g, const Quark& S)
{
  Quark r{};
  for (int s = 0; s < 4; ++s)
    for (int t = 0; t < 4; ++t)
      for (int u = 0; u < 4; ++u)
        for (int a = 0; a < 3; ++a)
          for (int b = 0; b < 3; ++b) r[s][t][a][b] += g[s][u] * S[u][t][a][b];
  return r;
}
Quark operator*(const Quark& S, const Spin& g)
{
  Quark r{};
  for (int s = 0; s < 4; ++s)
    for (int t = 0; t < 4; ++t)
      for (int u = 0; u < 4; ++u)
        for (int a = 0; a < 3; ++a)
          for (int b = 0; b < 3; ++b) r[s][t][a][b] += S[s][u][a][b] * g[u][t];
  return r;
}
Quark operator*(const Color& U, const Quark& S)
{
  Quark r{};
  for (int s = 0; s < 4; ++s)
    for (int t = 0; t < 4; ++t)
      for (int a = 0; a < 3; ++a)
        for (int b = 0; b < 3; ++b)
          for (int c = 0; c < 3; ++c) r[s][t][a][b] += U[a][c] * S[s][t][c][b];
  return r;
}
// tr A^+ B
C dot(const Quark& A, const Quark& B)
{
  C sum = 0;
  for (int s = 0; s < 4; ++s)
    for (int t = 0; t < 4; ++t)
      for (int a = 0; a < 3; ++a)
        for (int b = 0; b < 3; ++b) sum += std::conj(A[s][t][a][b]) * B[s][t][a][b];
  return sum;
}

// The quark of a mass from the source to every site.
//   M = mass + 4 - 1/2 sum_mu ((1 - gamma_mu) U_mu(x) to x + mu, and (1 + gamma_mu) U_mu(x - mu)^+ to x - mu)
std::vector<Quark> propagator(double mass)
{
  // The index of a row or column is 12 * site + 3 * spin + colour. The matrix is dense, so its
  // size grows with the square of the volume and the elimination with the cube: 64 sites already
  // give 768 rows.
  const int N = 12 * volume;
  std::vector<std::vector<C>> M(N, std::vector<C>(N + 12)); // the last columns are the sources
  forSites([&](const Site& x) {
    for (int k = 0; k < 12; ++k) M[12 * number(x) + k][12 * number(x) + k] += mass + 4;
    for (int mu = 0; mu < 4; ++mu) {
      const Site y = next(x, mu);
      // The link from the last time slice to slice 0 carries the antiperiodic sign, and both hops
      // over it use the same value.
      const double half = mu == 3 && y[3] == 0 ? 0.5 : -0.5;
      for (int s = 0; s < 4; ++s)
        for (int t = 0; t < 4; ++t)
          for (int a = 0; a < 3; ++a)
            for (int b = 0; b < 3; ++b) {
              const C U = links[number(x)][mu][a][b];
              // Added, not assigned: in a direction of extent 2 the neighbours ahead and behind
              // are the same site, and both hops fall on the same block.
              M[12 * number(x) + 3 * s + a][12 * number(y) + 3 * t + b] += half * (one[s][t] - gammas[mu][s][t]) * U;
              // The hop back along the same link, entered in the row of y. Its U^+ is the
              // conjugate with a and b exchanged between row and column.
              M[12 * number(y) + 3 * s + b][12 * number(x) + 3 * t + a] +=
                  half * (one[s][t] + gammas[mu][s][t]) * std::conj(U);
            }
    }
  });
  for (int k = 0; k < 12; ++k) M[12 * number(source) + k][N + k] = 1;

  for (int k = 0; k < N; ++k) {
    int pivot = k;
    // The largest entry of the column becomes the pivot, so that the division below does not meet
    // a zero or magnify rounding.
    for (int r = k; r < N; ++r)
      if (std::abs(M[r][k]) > std::abs(M[pivot][k])) pivot = r;
    std::swap(M[k], M[pivot]);
    for (int r = k + 1; r < N; ++r) {
      const C f = M[r][k] / M[k][k];
      if (f == 0.0) continue;
      for (int c = k; c < N + 12; ++c) M[r][c] -= f * M[k][c];
    }
  }
  // Back substitution from the last row up: the rows below k hold finished solutions when row k
  // subtracts them. The condition tests k before lowering it, so the loop covers N - 1 down to 0.
  for (int k = N; k-- > 0;)
    for (int c = N; c < N + 12; ++c) {
      for (int r = k + 1; r < N; ++r) M[k][c] -= M[k][r] * M[r][c];
      M[k][c] /= M[k][k];
    }

  std::vector<Quark> S(volume);
  // Takes the index apart again: n = 17 is site 1, spin 1, colour 2, and k = 7 is source spin 2,
  // colour 1.
  for (int n = 0; n < N; ++n)
    for (int k = 0; k < 12; ++k) S[n / 12][n % 12 / 3][k / 3][n % 3][k % 3] = M[n][N + k];
  return S;
}

// --- Baryons ---

int epsilon(int a, int b, int c) { return (a - b) * (b - c) * (c - a) / 2; }

// D(a, b)[k'][k] = epsilon(i, j, k) epsilon(i', j', k') x(r, a)[i][i'] y(r, b)[j][j'], summed over r, i, j, i', j'
Quark diquark(const Quark& x, const Quark& y)
{
  Quark D{};
  // Six colours as the digits of n in base 3, since 3^6 = 729. Only 36 combinations have a sign
  // other than zero.
  for (int n = 0; n < 729; ++n) {
    const int a = n % 3, b = n / 3 % 3, c = n / 9 % 3, A = n / 27 % 3, B = n / 81 % 3, K = n / 243;
    const double sign = epsilon(a, b, c) * epsilon(A, B, K);
    if (sign == 0) continue;
    for (int s = 0; s < 4; ++s)
      for (int t = 0; t < 4; ++t)
        for (int r = 0; r < 4; ++r) D[s][t][K][c] += sign * x[r][s][a][A] * y[r][t][b][B];
  }
  return D;
}

// The third quark q beside a diquark: its spin line closed on itself, or led through the diquark.
C apart(const Spin& T, const Quark& q, const Quark& D)
{
  // D has the source colour first and the sink colour second, the reverse of q, so [b][a] joins
  // sink with sink and source with source.
  C sum = 0;
  for (int s = 0; s < 4; ++s)
    for (int t = 0; t < 4; ++t)
      for (int r = 0; r < 4; ++r)
        for (int a = 0; a < 3; ++a)
          for (int b = 0; b < 3; ++b) sum += T[s][t] * q[t][s][a][b] * D[r][r][b][a];
  return sum;
}
C through(const Spin& T, const Quark& q, const Quark& D)
{
  C sum = 0;
  for (int s = 0; s < 4; ++s)
    for (int t = 0; t < 4; ++t)
      for (int r = 0; r < 4; ++r)
        for (int a = 0; a < 3; ++a)
          for (int b = 0; b < 3; ++b) sum += T[s][t] * q[t][r][a][b] * D[r][s][b][a];
  return sum;
}

// Contracts the sixteen baryons at one site. The position in the result is the number in the
// output, and test_hadron_spectrum compares by it. main passes the second quark as q1 and the
// first as q2.
std::array<C, 16> baryons(const Quark& q1, const Quark& q2)
{
  const Spin parity = 0.5 * (one + gamma(8)), polarised = -0.5 * i * (gamma(3) + gamma(11)), mixed = parity + polarised;
  const Spin Cg5 = gamma(5), Cg5g4 = -1.0 * gamma(13), Cg5NR = Cg5 * parity;
  const Spin gammaMinus = 0.5 * (gamma(2) + i * gamma(1));
  const Spin Cgm = gamma(10) * gammaMinus, Cg4m = gamma(10) * (gamma(8) * gammaMinus), CgmNR = Cgm * parity;

  const auto sigma = [&](const Spin& T, const Spin& Cg) {
    const Quark D = diquark(q1 * Cg, Cg * q2);
    return apart(T, q2, D) + through(T, q2, D);
  };
  const auto xi = [&](const Spin& T, const Spin& Cg) {
    const Quark D = diquark(q1 * Cg, Cg * q2);
    return apart(T, q1, D) + through(T, q1, D);
  };
  // Two q2 and one q1. The third term has q1 inside the diquark and leads a q2 through it.
  const auto lambda = [&](const Spin& T, const Spin& Cg) {
    const Quark D = diquark(q2 * Cg, Cg * q2);
    return apart(T, q1, D) + through(T, q1, D) + through(T, q2, diquark(q2 * Cg, Cg * q1));
  };
  const auto naive = [&](const Spin& T, const Spin& Cg) { return apart(T, q1, diquark(q2 * Cg, Cg * q2)); };
  const auto decuplet = [&](const Spin& T, const Spin& Cg) {
    const Quark D12 = diquark(q1 * Cg, Cg * q2), D21 = diquark(q2 * Cg, Cg * q1), D22 = diquark(q2 * Cg, Cg * q2);
    return 2.0 * (apart(T, q2, D12) + through(T, q2, D12) + through(T, q2, D21) + through(T, q1, D22)) +
           apart(T, q1, D22);
  };
  return {sigma(mixed, Cg5),   lambda(mixed, Cg5),   decuplet(mixed, Cgm),
          sigma(mixed, Cg5g4), lambda(mixed, Cg5g4), decuplet(mixed, Cg4m),
          sigma(mixed, Cg5NR), lambda(mixed, Cg5NR), 4.0 * decuplet(mixed, CgmNR),
          sigma(parity, Cg5),  sigma(parity, Cg5g4), sigma(parity, Cg5NR),
          naive(parity, Cg5),  xi(parity, Cg5),      naive(parity, Cg5),
          xi(mixed, Cg5)};
}

// --- Output ---

using Slices = std::vector<std::array<C, 16>>; // by distance from the source's slice

void write(const char* kind, const Site& p, const Slices& corr)
{
  for (int n = 0; n < 16; ++n)
    for (int t = 0; t < L[3]; ++t)
      std::printf("%s %d %d,%d,%d %d %.17g %.17g\n", kind, n, p[0], p[1], p[2], t, corr[t][n].real(),
                  corr[t][n].imag());
}

void writeCurrents(const std::vector<Quark>& S1, const std::vector<Quark>& S2)
{
  std::vector<std::vector<double>> sums(11, std::vector<double>(L[3]));
  const Spin g5 = gamma(15);
  forSites([&](const Site& x) {
    const int t = (x[3] - source[3] + L[3]) % L[3];
    // Only S is a reference; A is a new object. dot conjugates A, and gamma_5 S^+ gamma_5 is the
    // quark running from x back to the source, so no solve from other sites is needed.
    const Quark &S = S1[number(x)], A = g5 * S2[number(x)] * g5;
    const auto add = [&](int row, C value) { sums[row][t] += value.real(); };
    for (int mu = 0; mu < 4; ++mu) {
      const int y = number(next(x, mu));
      const Color& U = links[number(x)][mu];
      // The link carries the quark at y to x, where its colour can be contracted with that of the
      // other quark.
      const Quark US = U * S1[y], UA = U * (g5 * S2[y] * g5);
      if (mu == 3) {
        add(9, -0.5 * (dot(A, gamma(7) * US * g5) - dot(gamma(7) * UA * g5, S)));
        continue;
      }
      const Spin& g = gammas[mu];
      add(mu, 0.5 * (dot(A, g * US * g) + dot(g * UA * g, S)));
      add(mu + 3, 0.5 * (dot(A, (g + -1.0 * one) * US * g) + dot((one + g) * UA * g, S)));
      // The shift binds before the xor: mu = 1 gives 2 ^ 8 = 10, which is gammas[1] * gammas[3].
      add(mu + 6, -dot(A, gamma(1 << mu ^ 8) * S * g));
    }
    add(10, -dot(A, gamma(7) * S * g5));
  });
  // Rows 9 and 10 come out as axial 0 and 1.
  for (int row = 0; row < 11; ++row)
    for (int t = 0; t < L[3]; ++t)
      std::printf("%s %d %d %.17g\n", row < 9 ? "vector" : "axial", row % 9, t, sums[row][t]);
}

int main(int argc, char** argv)
{
  if (argc != 13) return 1;
  for (int mu = 0; mu < 4; ++mu) L[mu] = std::atoi(argv[2 + mu]), source[mu] = std::atoi(argv[6 + mu]);
  volume = L[0] * L[1] * L[2] * L[3];
  links.resize(volume);
  const std::streamsize bytes = volume * sizeof links[0];
  std::ifstream file(argv[1], std::ios::binary);
  // A site takes 4 * 9 * 16 = 576 bytes. A shorter file fails here; a longer one is accepted and
  // its rest ignored.
  if (!file.read(reinterpret_cast<char*>(links.data()), bytes)) return 1;
  const int P2 = std::atoi(argv[12]);

  const std::vector<Quark> S1 = propagator(std::atof(argv[10])), S2 = propagator(std::atof(argv[11]));
  // The contractions do not depend on the momentum, so they are done once per site and the loop
  // below only adds phases.
  std::vector<std::array<C, 16>> meson(volume), baryon(volume);
  for (int x = 0; x < volume; ++x) {
    const Quark A = gamma(15) * S2[x] * gamma(15);
    for (int n = 0; n < 16; ++n) meson[x][n] = dot(A, gamma(n) * S1[x] * gamma(n));
    baryon[x] = baryons(S2[x], S1[x]);
  }

  Site p{};
  // No component can exceed P2 in size when the sum of squares does not. P2 = 1 leaves 7 momenta
  // of 27.
  for (p[0] = -P2; p[0] <= P2; ++p[0])
    for (p[1] = -P2; p[1] <= P2; ++p[1])
      for (p[2] = -P2; p[2] <= P2; ++p[2]) {
        if (p[0] * p[0] + p[1] * p[1] + p[2] * p[2] > P2) continue;
        Slices mesons(L[3]), baryons(L[3]);
        forSites([&](const Site& x) {
          double angle = 0;
          for (int mu = 0; mu < 3; ++mu) angle += 2 * pi * p[mu] * (x[mu] - source[mu]) / L[mu];
          const C phase = std::polar(1.0, angle);
          const int t = (x[3] - source[3] + L[3]) % L[3];
          // With the source on slice 3 of 4, slices 0 to 2 lie beyond the boundary and appear as t
          // = 1 to 3.
          const double boundary = x[3] < source[3] ? -1 : 1; // three antiperiodic quarks
          for (int n = 0; n < 16; ++n) {
            mesons[t][n] += phase * meson[number(x)][n];
            baryons[t][n] += boundary * phase * baryon[number(x)][n];
          }
        });
        write("mesons", p, mesons);
        write("baryons", p, baryons);
      }
  writeCurrents(S1, S2);
}
