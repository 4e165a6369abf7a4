/*
 * Sums a density over each slice of the lattice and writes the sums as an array.
 */
#include "meas/inline/hadron/slice_norms.h"

#include "util/ft/time_slices.h"

namespace Kestrel {
// With dir = 3 on a 16x16x16x32 lattice this gives 32 sums.
multi1d<Real> sliceSums(const LatticeReal& density, int dir) { return sumMulti(density, timeSlices(dir)); }

multi1d<Real> writeSliceSums(XMLWriter& xml, const std::string& group, const std::string& name,
                             const LatticeReal& density, int dir)
{
  const multi1d<Real> sums = sliceSums(density, dir);
  push(xml, group);
  write(xml, name, sums);
  pop(xml);
  return sums;
}
} // namespace Kestrel
