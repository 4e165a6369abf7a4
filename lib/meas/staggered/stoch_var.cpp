#include "meas/staggered/stoch_var.h"

namespace Kestrel {
void stoch_var(multi1d<Complex>& ave, const multi2d<Complex>& samples, multi1d<Real>& err_re, multi1d<Real>& err_im,
               int length, int Nsamp)
{
  const double N = Nsamp;
  for (int t = 0; t < length; ++t) {
    ave[t] /= N;
    // Summed about the mean, the variance loses no digits and is never negative.
    Real var_re = 0, var_im = 0;
    for (int i = 0; i < Nsamp; ++i) {
      const Complex d = samples[i][t] - ave[t];
      var_re += real(d) * real(d) / N;
      var_im += imag(d) * imag(d) / N;
    }
    err_re[t] = sqrt(var_re / (N - 1));
    err_im[t] = sqrt(var_im / (N - 1));
  }
}
} // namespace Kestrel
