/*
 * Evaluates a polynomial in Q^2 in two ways: operator() runs the Chebyshev iteration, which needs
 * no roots, while applyA and deriv multiply linear factors. The constructor rounds the degree,
 * then stores roots and weights in an order on which the split into two adjoint halves relies.
 */
#include "lpoly.h"

#include <bit>
#include <vector>

namespace Kestrel {
namespace {
// Degree 5 becomes 8, and the loop prints 6, 7, 8, 8. Above 2^30 the next power of two would not
// fit an int.
int powerOfTwoFrom(int degree)
{
  if (degree < 1 || degree > 1 << 30) abortRun("lpoly: degree = " + std::to_string(degree) + " is not from 1 to 2^30");
  const int N = std::bit_ceil(unsigned(degree));
  if (N == degree) return N;
  WrenIO::cout << "tlpoly: Polynomium degree must be power of two." << std::endl;
  for (int n = degree + 1; n <= N + 1; ++n) WrenIO::cout << "tlpoly: Using degree: " << std::min(n, N) << std::endl;
  return N;
}

int bitReversed(int j, int N)
{
  // For N = 8, j = 3 gives 6: the three bits 011 become 110.
  int reversed = 0;
  for (; N > 1; N /= 2, j /= 2) reversed = 2 * reversed + j % 2;
  return reversed;
}
} // namespace

template <class T, class P, class Q>
lpoly<T, P, Q>::lpoly(const Handle<DiffLinearOperator<T, P, Q>>& A, int degree, const Real& lower, const Real& upper)
    : A(A), L(toDouble(lower)), U(toDouble(upper)), N(powerOfTwoFrom(degree)), z(N), w(N)
{
  if (!(0 < L && L < U)) abortRun("lpoly: the bounds have to be 0 < LowerBound < UpperBound");
  multi1d<Complex> roots(N), factors(N);
  GetRoots(roots, factors);
  for (int j = 0; j < N; ++j) {
    // roots[i] and roots[N - 1 - i] are conjugates, and bit reversal keeps the pairing: z[N - 1 -
    // j] = conj(z[j]). This makes the second half of the factors the adjoint of the first, as
    // applyA needs.
    z[j] = roots[bitReversed(j, N)];
    w[j] = factors[bitReversed(j, N)];
  }
}

template <class T, class P, class Q>
void lpoly<T, P, Q>::GetRoots(multi1d<Complex>& roots, multi1d<Complex>& factors) const
{
  const double c = (U + L) / 2;
  for (int i = 0; i < N; ++i) {
    const double phi = twopi / (N + 1) * (i + 1);
    roots[i] = cmplx(Real(c * (1 - std::cos(phi))), Real(-std::sqrt(U * L) * std::sin(phi)));
    // Each factor is thus 1 at x = c. For L = 1, U = 3, N = 2 the roots are 3 - 1.5i and 3 + 1.5i.
    factors[i] = Real(1) / (Real(c) - roots[i]);
  }
}

template <class T, class P, class Q> void lpoly<T, P, Q>::Qsq(T& chi, const T& psi) const
{
  T Apsi;
  (*A)(Apsi, psi, PLUS);
  (*A)(chi, Apsi, MINUS);
}

template <class T, class P, class Q> void lpoly<T, P, Q>::operator()(T& chi, const T& psi, PlusMinus) const
{
  // applyChebInv continues from the x it is given; only a start from zero yields P(Q^2) psi.
  chi[subset()] = zero;
  applyChebInv(chi, psi);
}

template <class T, class P, class Q> void lpoly<T, P, Q>::applyChebInv(T& x, const T& b) const
{
  const OrderedSubset& s = subset();
  const double d = 2 / (U - L), sigma = (U + L) / (U - L);
  T Qx, step;
  Qsq(Qx, x);
  step[s] = (d / sigma) * (b - Qx);
  x[s] += step;

  // rho = T_i(sigma) / T_{i+1}(sigma), since the T themselves overflow at high degrees.
  double rho = 1 / sigma, bound = rho;
  for (int i = 1; i <= N; ++i) {
    const double last = std::exchange(rho, 1 / (2 * sigma - rho));
    Qsq(Qx, x);
    step[s] = (rho * last) * step + (2 * rho * d) * (b - Qx);
    x[s] += step;
    // The product telescopes to 1 / T_{N+1}(sigma). For L = 1, U = 3, N = 2 it is 1/2 * 2/7 * 7/26
    // = 1/26, the largest relative error between L and U.
    bound *= rho;
  }
  WrenIO::cout << "applyChebInv: 1/sigma(" << N + 1 << "): " << bound << std::endl;
}

template <class T, class P, class Q>
T lpoly<T, P, Q>::timesFactor(const Complex& w, const Complex& z, const T& psi) const
{
  T chi;
  Qsq(chi, psi);
  chi[subset()] = w * (chi - z * psi);
  return chi;
}

template <class T, class P, class Q> T lpoly<T, P, Q>::timesRootOfC0(const T& psi) const
{
  T chi;
  // F and F^dag each take the square root, so their product has the whole prefactor 2 / (U + L).
  chi[subset()] = std::sqrt(2 / (U + L)) * psi;
  return chi;
}

template <class T, class P, class Q> void lpoly<T, P, Q>::applyA(T& chi, const T& psi, PlusMinus isign) const
{
  const int first = isign == PLUS ? 0 : N / 2, last = isign == PLUS ? N / 2 : N;
  T product = timesRootOfC0(psi);
  for (int j = first; j < last; ++j) product = timesFactor(w[j], z[j], product);
  chi[subset()] = first < last ? product : psi;
}

// The product rule: factor j stands between left[j], the later factors' adjoint on chi, and the earlier ones on psi.
template <class T, class P, class Q> void lpoly<T, P, Q>::deriv(P& F, const T& chi, const T& psi, PlusMinus) const
{
  std::vector<T> left(N);
  left[N - 1] = timesRootOfC0(chi);
  for (int j = N - 1; j > 0; --j) left[j - 1] = timesFactor(conj(w[j]), conj(z[j]), left[j]);

  F.resize(Nd);
  F = zero;
  T right = timesRootOfC0(psi), wRight, tmp;
  P term;
  for (int j = 0; j < N; ++j) {
    wRight[subset()] = w[j] * right;
    (*A)(tmp, left[j], PLUS);
    // d(Q^2) = A^dag dA + dA^dag A gives two terms per factor: here A acts on the left vector,
    // below with MINUS on the right one.
    A->deriv(term, tmp, wRight, PLUS);
    F += term;
    (*A)(tmp, wRight, PLUS);
    A->deriv(term, left[j], tmp, MINUS);
    F += term;
    // Advanced last, so that right holds only the factors before j while factor j is
    // differentiated.
    right = timesFactor(w[j], z[j], right);
  }
}

template class lpoly<LatticeFermion>;
} // namespace Kestrel
