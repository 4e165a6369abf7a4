// How the input of a five-dimensional action chooses its approximation to the sign function.
#pragma once

#include "io/enum_io/enum_coefftype_io.h"
#include "zolotarev_coeffs.h"

namespace Kestrel {
// Parameters for the approximation of the sign function by a rational function R: sgn(y) = R(y / range()).
struct SignApproximationParams
{
  CoeffType ApproximationType = COEFF_TYPE_TANH_UNSCALED;
  Real ApproxMin = 0, ApproxMax = 0; // the interval of |y|; read for ZOLOTAREV only

  // Returns the number by which the approximation divides its argument: ApproxMax for ZOLOTAREV, 1 for TANH_UNSCALED.
  // Ends the run for TANH, and for ZOLOTAREV without 0 < ApproxMin < ApproxMax.
  double range() const;
  double epsilon() const { return toDouble(ApproxMin) / range(); }
  void announce() const;                       // the kind, on the console
  SignApproximation compute(int degree) const; // R, which vanishes at 0; never null

protected:
  // Reads "ApproximationType" from an action's group and, if that is ZOLOTAREV, "ApproxMin" and "ApproxMax". Without
  // "ApproximationType", or with several, the defaults stay.
  void readApproximation(XMLReader& group);
};
} // namespace Kestrel
