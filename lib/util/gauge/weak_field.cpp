#include "util/gauge/weak_field.h"

#include "util/gauge/sunfill.h"

#include <cmath>

namespace Kestrel {
// Each link is a product of one rotation in every SU(2) subgroup, by angles between 0 and 0.02 2 pi. The order of the
// random numbers decides the field.
void weakField(GaugeField& u)
{
  const double amplitude = 1 / std::sqrt(2.0);
  const double maxAngle = 0.02 * twopi;
  constexpr int subgroups = Nc * (Nc - 1) / 2;

  u.resize(Nd);
  LatticeReal theta;
  multi1d<LatticeReal> a(4);
  LatticeColorMatrix rotation;
  for (LatticeColorMatrix& link : u) {
    link = 1.0;
    for (int subgroup = 0; subgroup < subgroups; ++subgroup) {
      for (int k = 0; k < 4; k += 2) {
        random(theta);
        theta *= maxAngle;
        a[k] = amplitude * cos(theta);
        a[k + 1] = amplitude * sin(theta);
      }
      sunFill(rotation, a, subgroup, all);
      link = link * rotation;
    }
  }
}
} // namespace Kestrel
