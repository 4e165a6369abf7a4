/*
 * Fills one field of signs +1 and -1 for each direction from the parity of selected coordinates;
 * the comparison handed to signs selects those of lower or of higher directions.
 */
#include "util/gauge/stag_phases_s.h"

#include <functional>

namespace Kestrel::StagPhases {
namespace {
// The parity of the coordinates of the directions that counts(nu, mu) names.
template <class F> multi1d<LatticeInteger> signs(F counts)
{
  multi1d<LatticeInteger> phases(Nd);
  Layout::forEachSite([&](int i, const Coords& x) {
    for (int mu = 0; mu < Nd; ++mu) {
      int sum = 0;
      for (int nu = 0; nu < Nd; ++nu)
        if (counts(nu, mu)) sum += x[nu];
      // At x = (1,1,0,0), std::less gives 1, -1, 1, 1 for mu = 0, 1, 2, 3.
      phases[mu].elem(i) = scalar(scalar(RScalar(sum % 2 ? -1 : 1)));
    }
  });
  return phases;
}
} // namespace

const multi1d<LatticeInteger>& alphaClass::init()
{
  return oncePerLayout(0, [] { return signs(std::less()); });
}

const multi1d<LatticeInteger>& betaClass::init()
{
  return oncePerLayout(0, [] { return signs(std::greater()); });
}
} // namespace Kestrel::StagPhases
