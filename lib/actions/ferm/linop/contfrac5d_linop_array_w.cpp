/*
 * Turns the coefficients of a continued fraction into matrices over the slices, from which the
 * five-dimensional operators are set up. chain() lays down the tridiagonal part; pencil() adds the
 * mass term to it, and pauliVillars() a last slice that stands alone. The operators with the
 * Wilson kernel then put it in with withWilsonKernel, while those with H_T go through
 * transferBlocks.
 */
#include "contfrac5d_linop_array_w.h"

namespace Kestrel {
namespace {
// The first n slices, coupled to each other.
SlicePencil chain(const ContinuedFraction& cf, int n)
{
  const int N5 = cf.size();
  if (N5 % 2 == 0) WrenIO::cerr << "Something is wrong. At the end of this loop Hsign should be -ve" << std::endl;
  SlicePencil M{SliceMatrix(N5), SliceMatrix(N5)};
  // X takes the terms without kernel and Y the factors of H. With five slices and isLastZeroP, s
  // stops at 3 even for n = 5; beta[1] = 0.5 and scale = 2 give Y(1, 1) = -1.
  for (int s = 0; s < std::min(n, cf.slicesWithKernel()); ++s) M.Y.add(s, s, (s % 2 ? -1 : 1) * cf.beta[s] * cf.scale);
  for (int s = 0; s + 1 < n; ++s) {
    M.X.add(s, s + 1, cf.alpha[s]);
    M.X.add(s + 1, s, cf.alpha[s]);
  }
  return M;
}

// The denominator stands on the left: that is the adjoint of having it on the right, with D^dag = gamma5 D gamma5.
SliceBlocks transferBlocks(const Real& m_q, const Real& OverMass, const ContinuedFraction& cf, const Real& b5,
                           const Real& c5)
{
  // The adjoint of A + L D R has D^dag between the swapped adjoint factors. Writing it as gamma5 D
  // gamma5 leaves D itself in the middle, with one gamma5 going to the left factor and one to the
  // right.
  const auto [A, L, R] = adjoint(cf.pencil(m_q).withTransferKernel(OverMass, b5, c5));
  const SliceMatrix gamma5 = gamma5OnSlices(cf.size());
  return {A, L * gamma5, gamma5 * R};
}
} // namespace

ContinuedFraction ContinuedFraction::of(int N5, const Real& scale, const multi1d<Real>& alpha,
                                        const multi1d<Real>& beta, bool isLastZeroP)
{
  // N5 = 5 needs 4 alpha and 5 beta; N5 = 1 is accepted and has no alpha.
  if (N5 < 1 || alpha.size() != N5 - 1 || beta.size() != N5)
    abortRun("A continued fraction of " + std::to_string(N5) + " slices cannot have " + std::to_string(alpha.size()) +
             " alpha and " + std::to_string(beta.size()) + " beta");
  ContinuedFraction cf{toDouble(scale), {}, {}, isLastZeroP};
  for (const Real& a : alpha) cf.alpha.push_back(toDouble(a));
  for (const Real& b : beta) cf.beta.push_back(toDouble(b));
  return cf;
}

void ContinuedFraction::copyTo(Real& scale, multi1d<Real>& alpha, multi1d<Real>& beta) const
{
  scale = this->scale;
  alpha.resize(size() - 1);
  beta.resize(size());
  std::copy(this->alpha.begin(), this->alpha.end(), alpha.begin());
  std::copy(this->beta.begin(), this->beta.end(), beta.begin());
}

SlicePencil ContinuedFraction::pencil(const Real& m_q) const
{
  SlicePencil M = chain(*this, size());
  // The plain part is 0 and the mass goes into the gamma5 part: m = 0.5 gives 1.5 / 0.5 = 3.
  M.X.add(size() - 1, size() - 1, 0, massRatio(m_q));
  return M;
}

SlicePencil ContinuedFraction::pauliVillars() const
{
  // A chain that is one slice short also drops the coupling alpha[size() - 2], so the last row
  // holds nothing but the 1. No mass enters.
  SlicePencil M = chain(*this, size() - 1);
  M.X.add(size() - 1, size() - 1, 1);
  return M;
}

EvenOddPrecOvlapContFrac5DLinOpBaseArray::EvenOddPrecOvlapContFrac5DLinOpBaseArray(State state, const Real& m_q,
                                                                                   const Real& OverMass,
                                                                                   const ContinuedFraction& cf)
    : EvenOddPrecHermitianContFrac(state, cf.pencil(m_q).withWilsonKernel(OverMass),
                                   {120 * cf.size() - 96, 1344 * cf.slicesWithKernel(), 120 * cf.size() - 96})
{
}

// The last slice has no kernel here whether or not isLastZeroP is set, so the middle count uses
// size() - 1.
EvenOddPrecOvlapContFrac5DPVLinOpArray::EvenOddPrecOvlapContFrac5DPVLinOpArray(State state, const Real& OverMass,
                                                                               const ContinuedFraction& cf)
    : EvenOddPrecHermitianContFrac(state, cf.pauliVillars().withWilsonKernel(OverMass),
                                   {120 * cf.size() - 216, 1344 * (cf.size() - 1), 120 * cf.size() - 216})
{
}

UnprecHTContFrac5DLinOpArray::UnprecHTContFrac5DLinOpArray(const Real& OverMass, const Real& m_q, int N5,
                                                           const multi1d<Real>& alpha, const multi1d<Real>& beta,
                                                           bool isLastZeroP)
    : OverMass(OverMass), m_q(m_q), cf(ContinuedFraction::of(N5, 1, alpha, beta, isLastZeroP))
{
  WrenIO::cout << "LinOp isLastZeroP = " << int(isLastZeroP) << std::endl;
}

void UnprecHTContFrac5DLinOpArray::init(State state, const Real& b5, const Real& c5)
{
  setUp(state, transferBlocks(m_q, OverMass, cf, b5, c5));
}

// The middle count runs over size() slices even with isLastZeroP, since the denominator brings D_W
// into a slice without a kernel too.
EvenOddPrecHtContFrac5DLinOpArray::EvenOddPrecHtContFrac5DLinOpArray(State state, const Real& m_q, const Real& OverMass,
                                                                     const ContinuedFraction& cf, const Real& b5,
                                                                     const Real& c5)
    : EvenOddPrecOverlap5DLinOp(state, transferBlocks(m_q, OverMass, cf, b5, c5),
                                {120 * cf.size() - 96, 1440 * cf.size() - 96, 120 * cf.size() - 168})
{
}
} // namespace Kestrel
