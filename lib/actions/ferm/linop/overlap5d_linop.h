// What the five-dimensional forms of the overlap operator share. Each is X + Y H, where H is a kernel and the matrices
// X and Y mix the slices. It leaves (1 + m) / (1 - m) gamma5 + sgn(H) on its last slice when the others are eliminated.
#pragma once

#include "slice_linop.h"

namespace Kestrel {
// Returns (1 + m) / (1 - m) for a quark mass m; a mass of 1 ends the run.
double massRatio(const Real& m_q);

// The five-dimensional operator X + Y H, where H is a four-dimensional kernel, and the matrices X and Y mix the slices
// of the fifth dimension. H is either the Wilson kernel gamma5 D_W or the transfer-matrix kernel
//   H_T = (b5 + c5) gamma5 D_W (2 + (b5 - c5) D_W)^-1,
// with the Wilson operator D_W of mass -OverMass.
struct SlicePencil
{
  SliceMatrix X, Y;

  SliceBlocks withWilsonKernel(const Real& OverMass) const;                                   // X + Y H
  SliceBlocks withTransferKernel(const Real& OverMass, const Real& b5, const Real& c5) const; // times the denominator
};

SliceMatrix gamma5OnSlices(int N5);

class EvenOddPrecOverlap5DLinOp : public EvenOddPrecSliceLinOp
{
public:
  std::uint64_t evenEvenNFlops() const override { return flops(0, perSite.diag); }
  std::uint64_t oddOddNFlops() const override { return flops(0, perSite.diag); }
  std::uint64_t evenOddNFlops() const override { return flops(0, perSite.offDiag); }
  std::uint64_t oddEvenNFlops() const override { return flops(0, perSite.offDiag); }
  std::uint64_t evenEvenInvNFlops() const override { return flops(0, perSite.diagInv); }
  std::uint64_t nFlops() const override { return EvenOddPrecSliceLinOp::nFlops() + flops(24); }

protected:
  struct SiteFlops
  {
    int diag, offDiag, diagInv;
  };
  EvenOddPrecOverlap5DLinOp() = default; // to be set up before use
  EvenOddPrecOverlap5DLinOp(State state, const SliceBlocks& M, SiteFlops perSite) { setUp(state, M, perSite); }
  void setUp(State state, const SliceBlocks& M, SiteFlops perSite)
  {
    EvenOddPrecSliceLinOp::setUp(state, M);
    this->perSite = perSite;
  }

private:
  SiteFlops perSite{};
};
} // namespace Kestrel
