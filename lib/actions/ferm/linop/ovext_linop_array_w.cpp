#include "ovext_linop_array_w.h"

#include <cmath>

namespace Kestrel {
SlicePencil PartialFractions::pencil(const multi1d<Real>& beta, const Real& Mass) const
{
  const int last = slices() - 1;
  SliceMatrix X(slices()), Y(slices());
  X.add(last, last, 0, massRatio(Mass));
  Y.add(last, last, toDouble(coeffP));
  for (int k = 0; k < resP.size(); ++k) {
    const double weight = toDouble(beta[k]);
    if (!(weight > 0 && std::isfinite(weight)))
      abortRun("The TuningStrategy has to give positive, finite weights: beta[" + std::to_string(k) + "] is " +
               std::to_string(weight));
    const double p = std::sqrt(toDouble(resP[k]) * weight), q = std::sqrt(toDouble(rootQ[k]) * weight);
    const int first = 2 * k, second = 2 * k + 1;
    Y.add(first, first, -1);
    Y.add(second, second, weight);
    X.add(first, second, q);
    X.add(second, first, q);
    X.add(second, last, p);
    X.add(last, second, -p);
  }
  return {X, Y};
}

void refuseOvExtForce()
{
  WrenIO::cout << "Not yet implemented " << std::endl;
  Wren_abort(1);
}
} // namespace Kestrel
