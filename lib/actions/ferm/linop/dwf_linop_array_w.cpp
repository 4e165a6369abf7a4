/*
 * Writes the domain-wall operator as matrices over the slices. The constructors check and store
 * the coefficients, blocks() turns them into the parts with and without hops, and Dminus applies 1
 * - c5 D_W with the c5 of one slice.
 */
#include "dwf_linop_array_w.h"

namespace Kestrel {
int checkedN5(int N5)
{
  if (N5 < 2) abortRun("A domain-wall action needs at least 2 slices: N5 is " + std::to_string(N5));
  return SliceMatrix::checkedSize(N5);
}

DomainWall::DomainWall(const Real& M5, const multi1d<Real>& b5, const multi1d<Real>& c5, const Real& m_q, int N5)
    : M5(M5), m_q(m_q), b5(b5), c5(c5)
{
  checkedN5(N5);
  for (const auto& [name, size] : {std::pair<std::string, int>("b5", b5.size()), {"c5", c5.size()}})
    if (size != N5)
      abortRun(name + " array size and N5 are inconsistent\n" + name + "_array.size() = " + std::to_string(size) +
               "\nN5_ = " + std::to_string(N5));
}

DomainWall::DomainWall(const Real& M5, const Real& b5, const Real& c5, const Real& m_q, int N5,
                       const AnisoParam_t& aniso)
    : M5(M5), m_q(m_q), b5(checkedN5(N5)), c5(N5), aniso(aniso)
{
  this->b5 = b5;
  this->c5 = c5;
}

// M = 1 - T + D_W (b5 + c5 T), where T is the step from the neighbouring slices.
SliceBlocks DomainWall::blocks() const
{
  const int N5 = b5.size();
  SliceMatrix T(N5);
  for (int s = 1; s < N5; ++s) T(T.plus, s, s - 1) = T(T.minus, s - 1, s) = 1;
  // With N5 = 4 and m_q = 0.1, slice 0 takes -0.1 times the plus part of slice 3, and slice 3
  // takes -0.1 times the minus part of slice 0.
  T(T.plus, 0, N5 - 1) = T(T.minus, N5 - 1, 0) = -toDouble(m_q);

  const SliceMatrix one(N5, 1), W = SliceMatrix(b5) + SliceMatrix(c5) * T;
  // D_W is wilsonDiagonal() - D / 2: the diagonal joins A, and R carries the -1/2 of the hops.
  return {.A = one - T + wilsonDiagonal() * W, .L = one, .R = -0.5 * W};
}

template <class Base>
void DWLikeLinOp<Base>::Dminus(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, int s) const
{
  const double c5 = toDouble(wall.c5[s]);
  LatticeFermion Dpsi;
  this->D.slice()(Dpsi, psi, isign);
  chi = (1 - c5 * wall.wilsonDiagonal()) * psi + (c5 / 2) * Dpsi;
}

template class DWLikeLinOp<UnprecSliceLinOp>;
template class DWLikeLinOp<EvenOddPrecSliceLinOp>;

// Applies M, then reverses the slices and multiplies by gamma5: with 8 slices chi[0] comes from
// Mpsi[7]. isign has no effect, and chi may be psi because M writes to Mpsi.
void lg5RHermArray::operator()(Field& chi, const Field& psi, PlusMinus) const
{
  Field Mpsi = newField();
  (*M)(Mpsi, psi, PLUS);
  ensureSlices(chi, size());
  for (int s = 0; s < size(); ++s) chi[s][subset()] = Gamma(15) * Mpsi[size() - 1 - s];
}
} // namespace Kestrel
