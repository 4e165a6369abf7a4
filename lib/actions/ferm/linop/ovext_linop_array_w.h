// The extended overlap operator: two slices for each pole of the sign function, which meet only through the last one.
// With q = sqrt(rootQ beta) and p = sqrt(resP beta), and times the denominator of H = H_T from the right:
//   ( -H    q                 0                        )
//   (  q  beta H              p                        )
//   (  0   -p    (1 + m) / (1 - m) gamma5 + coeffP H   )
// That stands for sgn(y) = y (coeffP + sum resP[k] / (y^2 + rootQ[k])). The parameters beta change the condition number
// only; one that is not positive and finite ends the run. Both forms are constructed from the arguments of `create`,
// or empty and then created.
#pragma once

#include "overlap5d_linop.h"

namespace Kestrel {
// Ends the run: the extended overlap operators offer no force.
[[noreturn]] void refuseOvExtForce();

class UnprecOvExtLinOpArray : public UnprecSliceLinOp
{
public:
  UnprecOvExtLinOpArray() = default;
  UnprecOvExtLinOpArray(State state, const auto&... arguments) { create(state, arguments...); }
  void create(State state, int Npoles, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
              const multi1d<Real>& beta, const Real& OverMass, const Real& Mass, const Real& b5, const Real& c5);
  using UnprecSliceLinOp::deriv;
  void deriv(GaugeField&, const Field&, const Field&, PlusMinus) const override { refuseOvExtForce(); }
};

class EvenOddPrecOvExtLinOpArray : public EvenOddPrecOverlap5DLinOp
{
public:
  EvenOddPrecOvExtLinOpArray() = default;
  EvenOddPrecOvExtLinOpArray(State state, const auto&... arguments) { create(state, arguments...); }
  void create(State state, int Npoles, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
              const multi1d<Real>& beta, const Real& OverMass, const Real& Mass, const Real& b5, const Real& c5);
  void applyDerivOffDiag(GaugeField&, const Field&, const Field&, PlusMinus, int) const override { refuseOvExtForce(); }
};
} // namespace Kestrel
