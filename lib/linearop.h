// Linear operators on fermion fields: all that solvers, forces and eigenvalue programs know of a fermion matrix.
#pragma once

#include "boundcond.h"
#include "plusminus.h"

#include <cstdint>

namespace Kestrel {
// A linear operator M, such as a fermion matrix, on fields of type T.
template <class T> class LinearOperator
{
public:
  using Fermion = T;
  using Field = T; // what the operator maps
  virtual ~LinearOperator() = default;

  // chi = M psi, or M^dag psi for MINUS. Reads psi only on subset(), and writes chi at least there.
  virtual void operator()(Field& chi, const Field& psi, PlusMinus isign) const = 0;
  // Applies M to the accuracy of the last argument, if M is an approximation, as a sign function is. An exact operator
  // ignores it.
  virtual void operator()(Field& chi, const Field& psi, PlusMinus isign, Real) const { (*this)(chi, psi, isign); }

  virtual const OrderedSubset& subset() const = 0;
  // The floating-point operations of one application on this process; a bare hopping or clover term returns those of
  // one site. 0 says that they are not counted.
  virtual std::uint64_t nFlops() const { return 0; }

  Field newField() const { return Field(); } // with undefined values
};

// A linear operator M on five-dimensional fields: arrays of size() fields, one for each slice of the fifth dimension.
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

// Calls f(x, ...) for single fields, or f(x[i], ...) for every slice i of five-dimensional ones.
template <class F, class T, class... More> void forEachSlice(F f, OLattice<T>& x, More&&... more) { f(x, more...); }
template <class F, class T, class... More> void forEachSlice(F f, multi1d<OLattice<T>>& x, More&&... more)
{
  for (int i = 0; i < x.size(); ++i) f(x[i], more[i]...);
}

// Each operator class here is written once for single and for five-dimensional fields: its Base says which.

// Ends the run: this operator lacks the derivative that was asked for.
[[noreturn]] void notImplemented(const std::string& what);

// An operator with its derivatives with respect to the links, of which forces are made. P is the type of a derivative,
// Q that of the links.
template <class Base, class P, class Q> class DiffOperator : public Base
{
public:
  using typename Base::Field;
  using Force = P;

  virtual const FermBC<typename Base::Fermion, P, Q>& getFermBC() const = 0;

  // deriv(ds_u, chi, psi, isign) sizes ds_u and sets it to the derivative of chi^dag M psi with respect to the links,
  // or to that of chi^dag M^dag psi for MINUS.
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

// An operator that works on all sites, without even-odd preconditioning.
template <class Base> class UnprecOperator : public Base
{
public:
  const OrderedSubset& subset() const override { return all; }
};

template <class T, class P = GaugeField, class Q = GaugeField>
using UnprecLinearOperator = UnprecOperator<DiffLinearOperator<T, P, Q>>;
template <class T, class P = GaugeField, class Q = GaugeField>
using UnprecLinearOperatorArray = UnprecOperator<DiffLinearOperatorArray<T, P, Q>>;

// The hopping term of a fermion matrix. Its member apply writes one checkerboard of chi: the even sites for cb = 0, the
// odd ones for cb = 1.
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

  // deriv(ds_u, chi, psi, isign, cb) sets ds_u to the derivative of chi^dag M psi with respect to the links, taking chi
  // only on the even sites for cb = 0, or on the odd ones for cb = 1.
  virtual void deriv(Force&, const Field&, const Field&, PlusMinus, int) const { notImplemented("deriv"); }
};

template <class T, class P = GaugeField, class Q = GaugeField>
using DslashLinearOperator = DslashOperator<DiffLinearOperator<T, P, Q>>;
template <class T, class P = GaugeField, class Q = GaugeField>
using DslashLinearOperatorArray = DslashOperator<DiffLinearOperatorArray<T, P, Q>>;

// A polynomial P of another operator, given by a factor F with P = F^dag F. applyA applies F, or F^dag for MINUS.
template <class T, class P = GaugeField, class Q = GaugeField>
class PolyLinearOperator : public DiffLinearOperator<T, P, Q>
{
public:
  virtual void applyA(T& chi, const T& psi, PlusMinus isign) const = 0;
};
} // namespace Kestrel
