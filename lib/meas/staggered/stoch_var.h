// The mean over noise samples and its error.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Turns ave, the sum of Nsamp samples on each of `length` time slices, into their mean, and computes the standard
// errors of its real and imaginary part. One sample has no finite error.
void stoch_var(multi1d<Complex>& ave, const multi2d<Complex>& samples, multi1d<Real>& err_re, multi1d<Real>& err_im,
               int length, int Nsamp);
} // namespace Kestrel
