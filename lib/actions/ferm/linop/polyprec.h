// H P H, where H = gamma5 M and P is a polynomial preconditioner.
#pragma once

#include "handle.h"
#include "linearop.h"

namespace Kestrel {
// The Hermitian operator H P H, where H = gamma5 M and P is a polynomial preconditioner. PLUS and MINUS do the same.
template <class T, class P = GaugeField, class Q = GaugeField> class PolyPrec : public DiffLinearOperator<T, P, Q>
{
public:
  using Operator = DiffLinearOperator<T, P, Q>;
  using Operator::operator();
  using Operator::deriv;
  PolyPrec(const Handle<Operator>& M, const Handle<Operator>& polynomial) : M(M), polynomial(polynomial) {}

  const OrderedSubset& subset() const override { return M->subset(); }
  const FermBC<T, P, Q>& getFermBC() const override { return M->getFermBC(); }

  void operator()(T& chi, const T& psi, PlusMinus) const override
  {
    T PHpsi;
    (*polynomial)(PHpsi, gamma5Times(*M, psi), PLUS);
    chi[subset()] = gamma5Times(*M, PHpsi);
  }

  // F = the derivative of chi^dag H P H psi by the links, where H = gamma5 M and P is the polynomial preconditioner.
  void deriv(P& F, const T& chi, const T& psi, PlusMinus) const override
  {
    const T Hchi = gamma5Times(*M, chi), Hpsi = gamma5Times(*M, psi);
    P term;
    M->deriv(F, gamma5Times(*polynomial, Hchi), psi, PLUS);
    polynomial->deriv(term, Hchi, Hpsi, PLUS);
    F += term;
    M->deriv(term, chi, gamma5Times(*polynomial, Hpsi), MINUS);
    F += term;
  }

private:
  T gamma5Times(const Operator& A, const T& psi) const
  {
    T Apsi, chi;
    A(Apsi, psi, PLUS);
    chi[subset()] = Gamma(15) * Apsi;
    return chi;
  }

  const Handle<Operator> M, polynomial;
};
} // namespace Kestrel
