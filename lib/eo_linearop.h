// Fermion matrices in blocks between the even (e) and the odd (o) sites:
//   ( A_ee  D_eo )
//   ( D_oe  A_oo )
// A block's name says where it writes, then where it reads: evenOddLinOp applies D_eo, which takes odd sites to even
// ones. Its result is undefined on the other sites. With MINUS it applies the block of the adjoint matrix.
#pragma once

#include "linearop.h"

namespace Kestrel {
// Ends the run on a lattice with an odd extent: neighbours across its edge would share a checkerboard.
void requireEvenLattice();

// A fermion matrix given as four blocks, even-even to odd-odd, each with its derivative with respect to the links.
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
  void applyBlocks(Field& chi, const Field& psi, PlusMinus isign) const; // M psi, without the boundary condition
  void derivBlocks(Force& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const;
};

// A fermion matrix that is given as even-odd blocks but applied as a whole, to all sites. Staggered actions use it.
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

// A fermion matrix used as its Schur complement on the odd sites, A_oo - D_oe A_ee^-1 D_eo, where A_ee and A_oo are its
// diagonal blocks and D_oe and D_eo the hops between even and odd sites.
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

  // Applies the full matrix, on all sites, in place of its Schur complement.
  virtual void unprecLinOp(Field& chi, const Field& psi, PlusMinus isign) const;
  virtual void derivUnprecLinOp(Force& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const;

protected:
  // Computes X = A_ee^-1 D_eo psi on the even sites from psi on the odd ones. X is zero where the boundary condition
  // holds fermions at zero: else it would carry values across the boundary.
  void evenFromOdd(Field& X, const Field& psi, PlusMinus isign) const;
};

template <class T, class P = GaugeField, class Q = GaugeField>
using EvenOddPrecLinearOperator = EvenOddPrecOperator<DiffLinearOperator<T, P, Q>>;
template <class T, class P = GaugeField, class Q = GaugeField>
using EvenOddPrecLinearOperatorArray = EvenOddPrecOperator<DiffLinearOperatorArray<T, P, Q>>;

// An even-odd preconditioned operator whose diagonal blocks A_ee and A_oo do not depend on the links.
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

// An even-odd preconditioned operator whose diagonal blocks A_ee and A_oo depend on the links, as the clover term does.
// So det A_ee has a force of its own.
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
