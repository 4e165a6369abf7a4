/*
 * Turns X + Y H into slice blocks around the hopping term, with the kernel's gamma5 moved into the
 * slice matrices.
 */
#include "overlap5d_linop.h"

namespace Kestrel {
namespace {
// X + Y D_W
SliceBlocks linearInWilson(const SliceMatrix& X, const SliceMatrix& Y, const Real& OverMass)
{
  // D_W is Nd - OverMass minus half the hopping term, so OverMass = 1.5 adds 2.5 Y to A.
  return {.A = X + (Nd - toDouble(OverMass)) * Y, .L = -0.5 * Y, .R = SliceMatrix(X.size(), 1)};
}
} // namespace

double massRatio(const Real& m_q)
{
  const double m = toDouble(m_q);
  if (m == 1) abortRun("A five-dimensional overlap operator divides by 1 - Mass: Mass is 1");
  return (1 + m) / (1 - m);
}

SliceMatrix gamma5OnSlices(int N5)
{
  SliceMatrix gamma5(N5);
  for (int s = 0; s < N5; ++s) gamma5.add(s, s, 0, 1);
  return gamma5;
}

SliceBlocks SlicePencil::withWilsonKernel(const Real& OverMass) const
{
  return linearInWilson(X, Y * gamma5OnSlices(Y.size()), OverMass);
}

SliceBlocks SlicePencil::withTransferKernel(const Real& OverMass, const Real& b5, const Real& c5) const
{
  // Multiplying X + Y H_T by 2 + (b5 - c5) D_W from the right cancels the inverse in H_T.
  return linearInWilson(2 * X, toDouble(b5 - c5) * X + toDouble(b5 + c5) * Y * gamma5OnSlices(Y.size()), OverMass);
}
} // namespace Kestrel
