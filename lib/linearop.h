// Linear operators on fermion fields: all that solvers, forces and eigenvalue programs know of a fermion matrix.
#pragma once

#include "boundcond.h"
#include "plusminus.h"

#include <cstdint>

namespace Kestrel {
// M on one field, T.
template <class T> class LinearOperator
{
public:
  using Fermion = T;
  using Field = T; // what the operator maps
  virtual ~LinearOperator() = default;

  // chi = M psi, or M^dag psi for MINUS. Written at least on the subset, and psi is read only there.
  virtual void operator()(Field& chi, const Field& psi, PlusMinus isign) const = 0;
  // For operators that are approximated, to the accuracy epsilon; the others take no notice of it.
  virtual void operator()(Field& chi, const Field& psi, PlusMinus isign, Real) const { (*this)(chi, psi, isign); }

  virtual const OrderedSubset& subset() const = 0;
  virtual std::uint64_t nFlops() const { return 0; } // of one application on this node; 0: not counted

  Field newField() const { return Field(); } // with undefined values
};

// M on five-dimensional fields: arrays of size() fields, one a slice of the fifth dimension.
template <class T> class LinearOperatorArray
{
public:
  using Fermion = T;
  using Field = multi1d<T>;
  virtual ~LinearOperatorArray() = default;

  virtual int size() const = 0;
  virtual void operator()(Field& chi, const Field& psi, PlusMinus isign) const = 0;
  virtual void operator()(Field& chi, const Field& psi, PlusMinus isign, Real) const { (*this)(chi, psi, isign); }

  virtual const OrderedSubset& subset() const = 0;
  virtual std::uint64_t nFlops() const { return 0; }

  Field newField() const { return Field(size()); }
};

template <class Operator>
inline constexpr bool isArrayOperator = !std::is_same_v<typename Operator::Field, typename Operator::Fermion>;

// f(x, ...) for single fields; f(x[i], ...) for every slice of five-dimensional ones, as many as x has.
template <class F, class T, class... More> void forEachSlice(F f, OLattice<T>& x, More&&... more) { f(x, more...); }
template <class F, class T, class... More> void forEachSlice(F f, multi1d<OLattice<T>>& x, More&&... more)
{
  for (int i = 0; i < x.size(); ++i) f(x[i], more[i]...);
}

// What follows is written once for both: Base is the one-field or the array form of the interface below.

// Ends the run: this operator lacks the derivative that was asked for.
[[noreturn]] void notImplemented(const std::string& what);

// An operator with a force: P is the type of a derivative by the links, Q that of the links.
template <class Base, class P, class Q> class DiffOperator : public Base
{
public:
  using typename Base::Field;
  using Force = P;

  virtual const FermBC<typename Base::Fermion, P, Q>& getFermBC() const = 0;

  // ds_u = the derivative of chi^dag M psi by the links, or of chi^dag M^dag psi. Sizes and overwrites ds_u.
  virtual void deriv(P&, const Field&, const Field&, PlusMinus) const { notImplemented("deriv"); }
  virtual void deriv(P& ds_u, const Field& chi, const Field& psi, PlusMinus isign, const Real&) const
  {
    deriv(ds_u, chi, psi, isign);
  }
};

template <class T, class P = GaugeField, class Q = GaugeField>
using DiffLinearOperator = DiffOperator<LinearOperator<T>, P, Q>;
template <class T, class P = GaugeField, class Q = GaugeField>
using DiffLinearOperatorArray = DiffOperator<LinearOperatorArray<T>, P, Q>;

// Defined on all sites.
template <class Base> class UnprecOperator : public Base
{
public:
  const OrderedSubset& subset() const override { return all; }
};

template <class T, class P = GaugeField, class Q = GaugeField>
using UnprecLinearOperator = UnprecOperator<DiffLinearOperator<T, P, Q>>;
template <class T, class P = GaugeField, class Q = GaugeField>
using UnprecLinearOperatorArray = UnprecOperator<DiffLinearOperatorArray<T, P, Q>>;

// A hopping term, which can be applied into one checkerboard: cb 0 is even, 1 is odd.
template <class Base> class DslashOperator : public Base
{
public:
  using typename Base::Field;
  using typename Base::Force;
  using Base::operator();
  using Base::deriv;

  virtual void apply(Field& chi, const Field& psi, PlusMinus isign, int cb) const = 0;
  void operator()(Field& chi, const Field& psi, PlusMinus isign) const override
  {
    if constexpr (isArrayOperator<Base>) chi.resize(this->size());
    for (int cb = 0; cb < 2; ++cb) apply(chi, psi, isign, cb);
  }

  // Of the terms whose chi is on checkerboard cb.
  virtual void deriv(Force&, const Field&, const Field&, PlusMinus, int) const { notImplemented("deriv"); }
};

template <class T, class P = GaugeField, class Q = GaugeField>
using DslashLinearOperator = DslashOperator<DiffLinearOperator<T, P, Q>>;
template <class T, class P = GaugeField, class Q = GaugeField>
using DslashLinearOperatorArray = DslashOperator<DiffLinearOperatorArray<T, P, Q>>;

// A polynomial of the operator A.
template <class T, class P = GaugeField, class Q = GaugeField>
class PolyLinearOperator : public DiffLinearOperator<T, P, Q>
{
public:
  virtual void applyA(T& chi, const T& psi, PlusMinus isign) const = 0;
};
} // namespace Kestrel
