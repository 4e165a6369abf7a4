// The sign function of a kernel H as a continued fraction, unfolded into a matrix that is tridiagonal in the slices:
//   (M psi)[s] = alpha[s - 1] psi[s - 1] + (-1)^s beta[s] scale H psi[s] + alpha[s] psi[s + 1],
// and (1 + m) / (1 - m) gamma5 more on the last one.
#pragma once

#include "overlap5d_linop.h"

namespace Kestrel {
struct ContinuedFraction
{
  double scale = 1;
  std::vector<double> alpha, beta; // N5 - 1 and N5 of them; N5 is odd
  bool isLastZeroP = false;        // the last slice has no kernel

  // Makes a continued fraction from separate numbers. Arrays that do not have N5 - 1 alpha and N5 beta end the run.
  static ContinuedFraction of(int N5, const Real& scale, const multi1d<Real>& alpha, const multi1d<Real>& beta,
                              bool isLastZeroP);
  void copyTo(Real& scale, multi1d<Real>& alpha, multi1d<Real>& beta) const;

  int size() const { return beta.size(); }
  int slicesWithKernel() const { return size() - isLastZeroP; }

  SlicePencil pencil(const Real& m_q) const;
  SlicePencil pauliVillars() const; // the last slice is cut off and is 1
};

// Base of the even-odd continued-fraction operators with the Wilson kernel. They are Hermitian.
class EvenOddPrecHermitianContFrac : public EvenOddPrecOverlap5DLinOp
{
public:
  // Applies M for PLUS and MINUS alike: M is Hermitian, and the general code for M^dag moves more memory.
  void applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus) const override
  {
    EvenOddPrecOverlap5DLinOp::applyToLanes(chi, psi, PLUS);
  }

protected:
  using EvenOddPrecOverlap5DLinOp::EvenOddPrecOverlap5DLinOp;
};

class EvenOddPrecOvlapContFrac5DLinOpBaseArray : public EvenOddPrecHermitianContFrac
{
public:
  EvenOddPrecOvlapContFrac5DLinOpBaseArray(State state, const Real& m_q, const Real& OverMass,
                                           const ContinuedFraction& cf);
  EvenOddPrecOvlapContFrac5DLinOpBaseArray(State state, const Real& m_q, const Real& OverMass, int N5,
                                           const Real& scale, const multi1d<Real>& alpha, const multi1d<Real>& beta,
                                           bool isLastZeroP)
      : EvenOddPrecOvlapContFrac5DLinOpBaseArray(state, m_q, OverMass,
                                                 ContinuedFraction::of(N5, scale, alpha, beta, isLastZeroP))
  {
  }
};
using WrenEvenOddPrecOvlapContFrac5DLinOpArray = EvenOddPrecOvlapContFrac5DLinOpBaseArray;

class EvenOddPrecOvlapContFrac5DPVLinOpArray : public EvenOddPrecHermitianContFrac
{
public:
  EvenOddPrecOvlapContFrac5DPVLinOpArray(State state, const Real& OverMass, const ContinuedFraction& cf);
  EvenOddPrecOvlapContFrac5DPVLinOpArray(State state, const Real& /* m_q */, const Real& OverMass, int N5,
                                         const Real& scale, const multi1d<Real>& alpha, const multi1d<Real>& beta,
                                         bool isLastZeroP)
      : EvenOddPrecOvlapContFrac5DPVLinOpArray(state, OverMass,
                                               ContinuedFraction::of(N5, scale, alpha, beta, isLastZeroP))
  {
  }
};

// Five-dimensional continued-fraction operator on all sites, with the transfer-matrix kernel H_T. It is multiplied from
// the left by (2 + (b5 - c5) D_W)^dag, which cancels the inverse in H_T. It offers no force.
class UnprecHTContFrac5DLinOpArray : public UnprecSliceLinOp
{
public:
  // Takes the coefficients alpha and beta of the continued fraction, with its scale already multiplied into beta. The
  // operator is complete only after init().
  UnprecHTContFrac5DLinOpArray(const Real& OverMass, const Real& m_q, int N5, const multi1d<Real>& alpha,
                               const multi1d<Real>& beta, bool isLastZeroP);
  void init(State state, const Real& b5, const Real& c5);

  using UnprecSliceLinOp::deriv;
  void deriv(GaugeField&, const Field&, const Field&, PlusMinus) const override { notImplemented("deriv"); }

private:
  const Real OverMass, m_q;
  const ContinuedFraction cf;
};

// Even-odd five-dimensional continued-fraction operator with the transfer-matrix kernel H_T. It is multiplied from the
// left by (2 + (b5 - c5) D_W)^dag, which cancels the inverse in H_T. It offers no force.
class EvenOddPrecHtContFrac5DLinOpArray : public EvenOddPrecOverlap5DLinOp
{
public:
  EvenOddPrecHtContFrac5DLinOpArray(State state, const Real& m_q, const Real& OverMass, const ContinuedFraction& cf,
                                    const Real& b5, const Real& c5);
  EvenOddPrecHtContFrac5DLinOpArray(State state, const Real& m_q, const Real& OverMass, int N5, const Real& scale,
                                    const multi1d<Real>& alpha, const multi1d<Real>& beta, const Real& b5,
                                    const Real& c5, bool isLastZeroP)
      : EvenOddPrecHtContFrac5DLinOpArray(state, m_q, OverMass,
                                          ContinuedFraction::of(N5, scale, alpha, beta, isLastZeroP), b5, c5)
  {
  }
  void applyDerivOffDiag(GaugeField&, const Field&, const Field&, PlusMinus, int) const override
  {
    abortRun("NOt yet implemented ");
  }
};
} // namespace Kestrel
