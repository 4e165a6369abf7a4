// A real multiple of an operator.
#pragma once

#include "handle.h"
#include "linearop.h"

namespace Kestrel {
// Forwards to A and scales the result in place, slice by slice, so Base may act on one field or on
// an array of them.
template <class Base, class C> class ScaledOperator : public Base
{
public:
  using typename Base::Field;
  using Base::operator();
  ScaledOperator(Base* A, const C& factor) : A(A), factor(factor) {} // takes over A
  ScaledOperator(const Handle<Base>& A, const C& factor) : A(A), factor(factor) {}

  // The factor is not conjugated for MINUS, so this is the adjoint only if the factor is real.
  void operator()(Field& chi, const Field& psi, PlusMinus isign) const override
  {
    (*A)(chi, psi, isign);
    // Sites outside the subset stay as A left them.
    forEachSlice([&](auto& chi) { chi[subset()] *= factor; }, chi);
  }
  const OrderedSubset& subset() const override { return A->subset(); }

protected:
  const Handle<Base> A;
  const C factor;
};

template <class T, class C> using lopscl = ScaledOperator<LinearOperator<T>, C>;

template <class T, class C> class lopsclArray : public ScaledOperator<LinearOperatorArray<T>, C>
{
public:
  using ScaledOperator<LinearOperatorArray<T>, C>::ScaledOperator;
  int size() const override { return this->A->size(); }
};
} // namespace Kestrel
