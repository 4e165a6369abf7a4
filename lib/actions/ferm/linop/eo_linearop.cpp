/*
 * Assembles operators from four parity blocks that other classes implement. One path sums all four
 * into the full matrix; the other eliminates the even sites and acts on the odd ones. The forces
 * follow the same split: a block's derivative overwrites its output, so the terms are gathered
 * through a temporary before the boundary condition is applied to their sum.
 */
#include "eo_linearop.h"

namespace Kestrel {
void notImplemented(const std::string& what) { abortRun(what + ": not implemented"); }

void requireEvenLattice()
{
  // On a periodic axis of odd extent the parities clash: with extent 5, sites 0 and 4 are
  // neighbours across the boundary, yet both are even along that axis.
  for (int mu = 0; mu < Nd; ++mu)
    if (const int extent = Layout::lattSize()[mu]; extent % 2)
      abortRun("Even-odd operators need a lattice of even extents: extent " + std::to_string(mu) + " is " +
               std::to_string(extent));
}

// The even half of chi is written before the odd blocks read psi, so chi must be another field
// than psi. The temporaries serve twice, because each sum takes one parity only.
template <class Base> void EvenOddBlocks<Base>::applyBlocks(Field& chi, const Field& psi, PlusMinus isign) const
{
  Field diagonal = this->newField(), hop = this->newField();
  const auto sumOn = [&](const OrderedSubset& s) {
    forEachSlice([&](const auto& a, const auto& b, auto& c) { c[s] = a + b; }, diagonal, hop, chi);
  };
  evenEvenLinOp(diagonal, psi, isign);
  evenOddLinOp(hop, psi, isign);
  sumOn(rb[0]);
  oddEvenLinOp(hop, psi, isign);
  oddOddLinOp(diagonal, psi, isign);
  sumOn(rb[1]);
}

template <class Base>
void EvenOddBlocks<Base>::derivBlocks(Force& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const
{
  Force term;
  derivEvenEvenLinOp(ds_u, chi, psi, isign);
  derivEvenOddLinOp(term, chi, psi, isign);
  ds_u += term;
  derivOddEvenLinOp(term, chi, psi, isign);
  ds_u += term;
  derivOddOddLinOp(term, chi, psi, isign);
  ds_u += term;
  this->getFermBC().zero(ds_u);
}

template <class T, class P, class Q>
void EvenOddLinearOperator<T, P, Q>::operator()(T& chi, const T& psi, PlusMinus isign) const
{
  this->applyBlocks(chi, psi, isign);
  this->getFermBC().modifyF(chi, rb[1]);
}

template <class T, class P, class Q>
void EvenOddLinearOperator<T, P, Q>::deriv(P& ds_u, const T& chi, const T& psi, PlusMinus isign) const
{
  this->derivBlocks(ds_u, chi, psi, isign);
}

template <class T, class P, class Q> std::uint64_t EvenOddLinearOperator<T, P, Q>::nFlops() const
{
  return this->oddOddNFlops() + this->oddEvenNFlops() + this->evenEvenNFlops() + this->evenOddNFlops();
}

// Computes X = A_ee^-1 D_eo psi. With MINUS the blocks are those of the adjoint matrix, so that
// X^dag = psi^dag D_oe A_ee^-1, the left factor that the forces need.
template <class Base> void EvenOddPrecOperator<Base>::evenFromOdd(Field& X, const Field& psi, PlusMinus isign) const
{
  Field hop = this->newField();
  this->evenOddLinOp(hop, psi, isign);
  evenEvenInvLinOp(X, hop, isign);
  this->getFermBC().modifyF(X, rb[0]);
}

// Applies the Schur complement A_oo - D_oe A_ee^-1 D_eo. Both psi and the result count on odd
// sites only.
template <class Base> void EvenOddPrecOperator<Base>::operator()(Field& chi, const Field& psi, PlusMinus isign) const
{
  Field X = this->newField(), hop = this->newField();
  evenFromOdd(X, psi, isign);
  this->oddEvenLinOp(hop, X, isign);
  this->oddOddLinOp(chi, psi, isign);
  forEachSlice([](const auto& hop, auto& chi) { chi[rb[1]] -= hop; }, hop, chi);
  this->getFermBC().modifyF(chi, rb[1]);
}

template <class Base> std::uint64_t EvenOddPrecOperator<Base>::nFlops() const
{
  return this->oddOddNFlops() + this->oddEvenNFlops() + evenEvenInvNFlops() + this->evenOddNFlops();
}

template <class Base> void EvenOddPrecOperator<Base>::unprecLinOp(Field& chi, const Field& psi, PlusMinus isign) const
{
  this->applyBlocks(chi, psi, isign);
  this->getFermBC().modifyF(chi);
}

template <class Base>
void EvenOddPrecOperator<Base>::derivUnprecLinOp(Force& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const
{
  this->derivBlocks(ds_u, chi, psi, isign);
}

// With X = A_ee^-1 D_eo psi and Y^dag = chi^dag D_oe A_ee^-1: - chi^dag d(D_oe) X - Y^dag d(D_eo) psi
template <class Base>
void EvenOddPrecConstDetOperator<Base>::deriv(Force& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const
{
  Field X = this->newField(), Y = this->newField();
  this->evenFromOdd(X, psi, isign);
  this->evenFromOdd(Y, chi, opposite(isign));

  Force term;
  this->derivOddEvenLinOp(ds_u, chi, X, isign);
  this->derivEvenOddLinOp(term, Y, psi, isign);
  ds_u += term;
  // Both terms carry the minus sign of the Schur complement, so it is applied once to their sum.
  for (auto& F : ds_u) F *= -1.0;
  this->getFermBC().zero(ds_u);
}

// The same with chi^dag d(A_oo) psi + Y^dag d(A_ee) X.
template <class T, class P, class Q>
void EvenOddPrecLogDetLinearOperator<T, P, Q>::deriv(P& ds_u, const T& chi, const T& psi, PlusMinus isign) const
{
  T X, Y;
  this->evenFromOdd(X, psi, isign);
  this->evenFromOdd(Y, chi, opposite(isign));

  P term;
  this->derivOddOddLinOp(ds_u, chi, psi, isign);
  this->derivOddEvenLinOp(term, chi, X, isign);
  ds_u -= term;
  // Positive, because d(A^-1) = -A^-1 dA A^-1 cancels the minus of the Schur complement. With
  // numbers for blocks, a - b c / e at b = c = 1, e = 2 has the derivative 1/4 in e, which is Y X
  // = 1/2 * 1/2.
  this->derivEvenEvenLinOp(term, Y, X, isign);
  ds_u += term;
  this->derivEvenOddLinOp(term, Y, psi, isign);
  ds_u -= term;
  this->getFermBC().zero(ds_u);
}

// The templates are defined in this source, so a field type needs its instantiation here to link.
template class EvenOddBlocks<DiffLinearOperator<LatticeFermion>>;
template class EvenOddBlocks<DiffLinearOperatorArray<LatticeFermion>>;
template class EvenOddBlocks<DiffLinearOperator<LatticeStaggeredFermion>>;
template class EvenOddLinearOperator<LatticeStaggeredFermion>;
template class EvenOddPrecOperator<DiffLinearOperator<LatticeFermion>>;
template class EvenOddPrecOperator<DiffLinearOperatorArray<LatticeFermion>>;
template class EvenOddPrecConstDetOperator<DiffLinearOperator<LatticeFermion>>;
template class EvenOddPrecConstDetOperator<DiffLinearOperatorArray<LatticeFermion>>;
template class EvenOddPrecLogDetLinearOperator<LatticeFermion>;
} // namespace Kestrel
