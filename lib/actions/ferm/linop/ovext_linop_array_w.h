// The extended overlap operator: two slices for each pole of the sign function, which meet only through the last one.
// With q = sqrt(rootQ beta) and p = sqrt(resP beta), and times the denominator of H = H_T from the right:
//   ( -H    q                 0                        )
//   (  q  beta H              p                        )
//   (  0   -p    (1 + m) / (1 - m) gamma5 + coeffP H   )
#pragma once

#include "overlap5d_linop.h"

namespace Kestrel {
// sgn(y) = y (coeffP + sum resP[k] / (y^2 + rootQ[k]))
struct PartialFractions
{
  Real coeffP;
  multi1d<Real> resP, rootQ;

  int slices() const { return 2 * resP.size() + 1; }
  // The weights beta change the condition number only. One that is not positive and finite ends the run.
  SlicePencil pencil(const multi1d<Real>& beta, const Real& Mass) const;
};

// Neither operator offers a force.
[[noreturn]] void refuseOvExtForce();

class UnprecOvExtLinOpArray : public UnprecSliceLinOp
{
public:
  UnprecOvExtLinOpArray(State state, const PartialFractions& pf, const multi1d<Real>& beta, const Real& OverMass,
                        const Real& Mass, const Real& b5, const Real& c5)
      : UnprecSliceLinOp(state, pf.pencil(beta, Mass).withTransferKernel(OverMass, b5, c5))
  {
  }
  using UnprecSliceLinOp::deriv;
  void deriv(GaugeField&, const Field&, const Field&, PlusMinus) const override { refuseOvExtForce(); }
};

class EvenOddPrecOvExtLinOpArray : public EvenOddPrecOverlap5DLinOp
{
public:
  EvenOddPrecOvExtLinOpArray(State state, const PartialFractions& pf, const multi1d<Real>& beta, const Real& OverMass,
                             const Real& Mass, const Real& b5, const Real& c5)
      : EvenOddPrecOverlap5DLinOp(state, pf.pencil(beta, Mass).withTransferKernel(OverMass, b5, c5),
                                  {120 * pf.slices() - 96, 1440 * pf.slices() - 96, 180 * pf.slices() - 156})
  {
  }
  void applyDerivOffDiag(GaugeField&, const Field&, const Field&, PlusMinus, int) const override { refuseOvExtForce(); }
};
} // namespace Kestrel
