// The mean over noise samples and its error.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// For the first `length` time slices: ave, the sum of the Nsamp rows of samples, becomes their mean, and the errors are
// the standard errors of its two parts. One sample has no finite error.
void stoch_var(multi1d<Complex>& ave, const multi2d<Complex>& samples, multi1d<Real>& err_re, multi1d<Real>& err_im,
               int length, int Nsamp);
} // namespace Kestrel
