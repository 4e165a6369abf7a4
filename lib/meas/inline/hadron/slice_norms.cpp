#include "meas/inline/hadron/slice_norms.h"

#include "util/ft/time_slices.h"

namespace Kestrel {
void writeSliceSums(XMLWriter& xml, const std::string& group, const std::string& name, const LatticeReal& density,
                    int dir)
{
  UnorderedSet slices;
  slices.make(TimeSliceFunc(dir));
  push(xml, group);
  write(xml, name, sumMulti(density, slices));
  pop(xml);
}
} // namespace Kestrel
