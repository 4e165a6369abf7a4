// The Chebyshev polynomial P(Q^2) that approximates the inverse of Q^2 = A^dag A on an interval of its spectrum.
#pragma once

#include "handle.h"
#include "linearop.h"

namespace Kestrel {
// Approximates the inverse of Q^2 = A^dag A by a polynomial P(Q^2) of degree N, for eigenvalues x from L to U. Its
// relative error, 1 - x P(x), is proportional to the Chebyshev polynomial T_{N+1}((U + L - 2 x) / (U - L)).
template <class T, class P = GaugeField, class Q = GaugeField> class lpoly : public PolyLinearOperator<T, P, Q>
{
public:
  using PolyLinearOperator<T, P, Q>::operator();
  using PolyLinearOperator<T, P, Q>::deriv;
  // Makes the polynomial that approximates the inverse of A^dag A, for eigenvalues from L to U. The degree is rounded
  // up to a power of two. Unless 0 < L < U and the degree is positive, the run ends.
  lpoly(const Handle<DiffLinearOperator<T, P, Q>>& A, int degree, const Real& L, const Real& U);

  const OrderedSubset& subset() const override { return A->subset(); }
  const FermBC<T, P, Q>& getFermBC() const override { return A->getFermBC(); }

  void operator()(T& chi, const T& psi, PlusMinus) const override;
  void applyChebInv(T& x, const T& b) const; // N + 1 steps of the Chebyshev iteration on Q^2 x = b, from the x given
  void Qsq(T& chi, const T& psi) const;

  // Applies F, or F^dag for MINUS, where P(Q^2) = F^dag F: each has half of the polynomial's linear factors. The degree
  // has to be at least 2.
  void applyA(T& chi, const T& psi, PlusMinus isign) const override;
  void deriv(P& F, const T& chi, const T& psi, PlusMinus) const override;

  // Factorizes the polynomial that approximates 1 / x for x from L to U: it is 2 / (L + U) times the product of all
  // factors[j] (x - roots[j]). The arrays have to be as long as its degree, which is always a power of two.
  void GetRoots(multi1d<Complex>& roots, multi1d<Complex>& factors) const;

private:
  T timesFactor(const Complex& w, const Complex& z, const T& psi) const; // w (Q^2 - z) psi
  T timesRootOfC0(const T& psi) const;

  const Handle<DiffLinearOperator<T, P, Q>> A;
  const double L, U;
  const int N;
  multi1d<Complex> z, w; // in bit-reversed order, which keeps the partial products small
};
} // namespace Kestrel
