/*
 * Spreads the single-site value of unitQuark over a slice or the whole lattice; unitQuark ends the
 * run on a bad colour or spin.
 */
#include "meas/sources/walfil_w.h"

#include "meas/sources/unit_quark.h"

namespace Kestrel {
void walfil(LatticeFermion& a, int slice, int mu, int color_index, int spin_index)
{
  const Fermion unit = unitQuark<SpinVectorOf<double>>(color_index, spin_index);
  a = where(Layout::latticeCoordinate(mu) == slice, unit, Fermion(zero));
}

void boxfil(LatticeFermion& a, int color_index, int spin_index)
{
  a = unitQuark<SpinVectorOf<double>>(color_index, spin_index);
}
} // namespace Kestrel
