// Fermion matrices in blocks of the two checkerboards, e the even and o the odd one:
//   ( A_ee  D_eo )
//   ( D_oe  A_oo )
// A block is named by where it writes, then where it reads; what it leaves on its other checkerboard is undefined. With
// MINUS each is the block of the adjoint matrix.
#pragma once

#include "linearop.h"

namespace Kestrel {
// Ends the run on a lattice with an odd extent: neighbours across its edge would share a checkerboard.
void requireEvenLattice();

// The blocks and their derivatives, and the full matrix from them.
template <class Base> class EvenOddBlocks : public Base
{
public:
  using typename Base::Field;
  using typename Base::Force;
  EvenOddBlocks() { requireEvenLattice(); }

  virtual void evenEvenLinOp(Field& chi, const Field& psi, PlusMinus isign) const = 0;
  virtual void evenOddLinOp(Field& chi, const Field& psi, PlusMinus isign) const = 0;
  virtual void oddEvenLinOp(Field& chi, const Field& psi, PlusMinus isign) const = 0;
  virtual void oddOddLinOp(Field& chi, const Field& psi, PlusMinus isign) const = 0;

  virtual void derivEvenEvenLinOp(Force&, const Field&, const Field&, PlusMinus) const { notImplemented("EvenOdd"); }
  virtual void derivEvenOddLinOp(Force&, const Field&, const Field&, PlusMinus) const { notImplemented("EvenOdd"); }
  virtual void derivOddEvenLinOp(Force&, const Field&, const Field&, PlusMinus) const { notImplemented("EvenOdd"); }
  virtual void derivOddOddLinOp(Force&, const Field&, const Field&, PlusMinus) const { notImplemented("EvenOdd"); }

  virtual std::uint64_t evenEvenNFlops() const { return 0; }
  virtual std::uint64_t evenOddNFlops() const { return 0; }
  virtual std::uint64_t oddEvenNFlops() const { return 0; }
  virtual std::uint64_t oddOddNFlops() const { return 0; }

protected:
  void applyBlocks(Field& chi, const Field& psi, PlusMinus isign) const; // without the boundary condition
  void derivBlocks(Force& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const;
};

// Staggered matrices, used whole.
template <class T, class P = GaugeField, class Q = GaugeField>
class EvenOddLinearOperator : public EvenOddBlocks<DiffLinearOperator<T, P, Q>>
{
public:
  using DiffLinearOperator<T, P, Q>::operator();
  using DiffLinearOperator<T, P, Q>::deriv;
  const OrderedSubset& subset() const override { return all; }
  void operator()(T& chi, const T& psi, PlusMinus isign) const override;
  void deriv(P& ds_u, const T& chi, const T& psi, PlusMinus isign) const override;
  std::uint64_t nFlops() const override;
};

// Used as the Schur complement on the odd checkerboard, A_oo - D_oe A_ee^-1 D_eo.
template <class Base> class EvenOddPrecOperator : public EvenOddBlocks<Base>
{
public:
  using typename Base::Field;
  using typename Base::Force;
  using Base::operator();
  using Base::deriv;

  const OrderedSubset& subset() const override { return rb[1]; }
  void operator()(Field& chi, const Field& psi, PlusMinus isign) const override;
  void deriv(Force& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const override = 0;
  std::uint64_t nFlops() const override;

  virtual void evenEvenInvLinOp(Field& chi, const Field& psi, PlusMinus isign) const = 0;
  virtual std::uint64_t evenEvenInvNFlops() const { return 0; }

  // The full matrix, on all sites.
  virtual void unprecLinOp(Field& chi, const Field& psi, PlusMinus isign) const;
  virtual void derivUnprecLinOp(Force& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const;

protected:
  // X = A_ee^-1 D_eo psi, zero where the boundary condition holds fermions at zero: else they would carry the odd
  // sites' values across the boundary.
  void evenFromOdd(Field& X, const Field& psi, PlusMinus isign) const;
};

template <class T, class P = GaugeField, class Q = GaugeField>
using EvenOddPrecLinearOperator = EvenOddPrecOperator<DiffLinearOperator<T, P, Q>>;
template <class T, class P = GaugeField, class Q = GaugeField>
using EvenOddPrecLinearOperatorArray = EvenOddPrecOperator<DiffLinearOperatorArray<T, P, Q>>;

// With diagonal blocks that do not depend on the links.
template <class Base> class EvenOddPrecConstDetOperator : public EvenOddPrecOperator<Base>
{
public:
  using Base::deriv;
  using typename Base::Field;
  using typename Base::Force;
  void deriv(Force& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const override;
};

template <class T, class P = GaugeField, class Q = GaugeField>
using EvenOddPrecConstDetLinearOperator = EvenOddPrecConstDetOperator<DiffLinearOperator<T, P, Q>>;
template <class T, class P = GaugeField, class Q = GaugeField>
using EvenOddPrecConstDetLinearOperatorArray = EvenOddPrecConstDetOperator<DiffLinearOperatorArray<T, P, Q>>;

// With diagonal blocks that depend on them.
template <class T, class P = GaugeField, class Q = GaugeField>
class EvenOddPrecLogDetLinearOperator : public EvenOddPrecLinearOperator<T, P, Q>
{
public:
  using EvenOddPrecLinearOperator<T, P, Q>::deriv;
  void deriv(P& ds_u, const T& chi, const T& psi, PlusMinus isign) const override;

  virtual Real logDetEvenEvenLinOp() const = 0; // ln det A_ee
  virtual void derivLogDetEvenEvenLinOp(P&, PlusMinus) const { notImplemented("EvenOdd"); }
};
} // namespace Kestrel
