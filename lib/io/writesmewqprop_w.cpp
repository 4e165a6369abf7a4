/*
 * Writes kappa and then the propagator's sites, transposed and in double precision, in the order
 * in which readSmewQprop takes them back.
 */
#include "io/writesmewqprop_w.h"

namespace Kestrel {
void writeSmewQprop(const LatticePropagator& q, const std::string& file, const Real& kappa)
{
  using Site = PropagatorOf<double>;
  BinaryWriter out(file);
  write(out, kappa);
  writeSites(out, {.checkerboards = true}, sizeof(double), numbers<Site>, [&](int, int i, char* data) {
    const Site transposed = transpose(q.elem(i));
    std::memcpy(data, &transposed, sizeof transposed);
  });
  out.finish("writeSmewQprop");
}
} // namespace Kestrel
