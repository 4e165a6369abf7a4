// M^dag M and gamma5 M for any operator M.
#pragma once

#include "handle.h"
#include "linearop.h"

namespace Kestrel {
// M^dag M for an operator M with the interface Base. It is Hermitian: PLUS and MINUS do the same.
template <class Base> class MdagMOperator : public Base
{
public:
  using typename Base::Field;
  using Base::operator();
  explicit MdagMOperator(Base* M) : M(M) {} // takes over M
  explicit MdagMOperator(const Handle<Base>& M) : M(M) {}

  void operator()(Field& chi, const Field& psi, PlusMinus) const override
  {
    Field tmp = M->newField();
    (*M)(tmp, psi, PLUS);
    (*M)(chi, tmp, MINUS);
  }
  const OrderedSubset& subset() const override { return M->subset(); }
  std::uint64_t nFlops() const override { return 2 * M->nFlops(); }

  // Returns the number of slices of a five-dimensional operator, or 1 for a four-dimensional one.
  int size() const
  {
    if constexpr (isArrayOperator<Base>)
      return M->size();
    else
      return 1;
  }

protected:
  Handle<Base> M;
};

template <class Base> class DiffMdagMOperator : public MdagMOperator<Base>
{
public:
  using typename Base::Field;
  using typename Base::Force;
  using MdagMOperator<Base>::MdagMOperator;

  const FermBC<typename Base::Fermion, Force>& getFermBC() const override { return this->M->getFermBC(); }

  void deriv(Force& F, const Field& chi, const Field& psi, PlusMinus) const override { derivative(F, chi, psi); }
  void deriv(Force& F, const Field& chi, const Field& psi, PlusMinus, const Real& epsilon) const override
  {
    derivative(F, chi, psi, epsilon);
  }

private:
  // F = the derivative of chi^dag M^dag M psi by the links: chi^dag dM^dag (M psi) + (M chi)^dag dM psi. epsilon, if
  // given, is the precision with which an approximated M is applied.
  template <class... Epsilon>
  void derivative(Force& F, const Field& chi, const Field& psi, const Epsilon&... epsilon) const
  {
    const Base& M = *this->M;
    Field tmp = M.newField();
    M(tmp, psi, PLUS, epsilon...);
    M.deriv(F, chi, tmp, MINUS, epsilon...);
    M(tmp, chi, PLUS, epsilon...);
    Force second;
    M.deriv(second, tmp, psi, PLUS, epsilon...);
    F += second;
  }
};

template <class T> using MdagMLinOp = MdagMOperator<LinearOperator<T>>;
template <class T> using MdagMLinOpArray = MdagMOperator<LinearOperatorArray<T>>;
template <class T, class P = GaugeField, class Q = GaugeField>
using DiffMdagMLinOp = DiffMdagMOperator<DiffLinearOperator<T, P, Q>>;
template <class T, class P = GaugeField, class Q = GaugeField>
using DiffMdagMLinOpArray = DiffMdagMOperator<DiffLinearOperatorArray<T, P, Q>>;

// gamma5 M, Hermitian for M^dag = gamma5 M gamma5.
template <class T> class lgherm : public LinearOperator<T>
{
public:
  using LinearOperator<T>::operator();
  explicit lgherm(LinearOperator<T>* M) : M(M) {}
  explicit lgherm(const Handle<LinearOperator<T>>& M) : M(M) {}

  void operator()(T& chi, const T& psi, PlusMinus) const override
  {
    T tmp;
    (*M)(tmp, psi, PLUS);
    chi[subset()] = Gamma(15) * tmp;
  }
  const OrderedSubset& subset() const override { return M->subset(); }

private:
  Handle<LinearOperator<T>> M;
};
} // namespace Kestrel
