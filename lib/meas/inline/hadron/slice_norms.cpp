#include "meas/inline/hadron/slice_norms.h"

#include "util/ft/time_slices.h"

namespace Kestrel {
multi1d<Real> sliceSums(const LatticeReal& density, int dir) { return sumMulti(density, timeSlices(dir)); }

void writeSliceSums(XMLWriter& xml, const std::string& group, const std::string& name, const LatticeReal& density,
                    int dir)
{
  push(xml, group);
  write(xml, name, sliceSums(density, dir));
  pop(xml);
}
} // namespace Kestrel
