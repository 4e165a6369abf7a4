// How the input of a five-dimensional action chooses its approximation to the sign function.
#pragma once

#include "io/enum_io/enum_coefftype_io.h"
#include "zolotarev_coeffs.h"

namespace Kestrel {
// sgn(y) is approximated by R(y / range()). The records of the actions derive from this.
struct SignApproximationParams
{
  CoeffType ApproximationType = COEFF_TYPE_TANH_UNSCALED;
  Real ApproxMin = 0, ApproxMax = 0; // the interval of |y|; read for ZOLOTAREV only

  // All of these end the run for TANH, and for ZOLOTAREV unless 0 < ApproxMin < ApproxMax.
  double range() const;
  double epsilon() const { return toDouble(ApproxMin) / range(); }
  void announce() const;                       // the kind, on the console
  SignApproximation compute(int degree) const; // R, of type 0, for epsilon in single precision; never null

protected:
  // Without exactly one "ApproximationType" in the action's group the defaults stay.
  void readApproximation(XMLReader& group);
};
} // namespace Kestrel
