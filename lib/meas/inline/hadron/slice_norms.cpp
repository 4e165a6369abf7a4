#include "meas/inline/hadron/slice_norms.h"

#include "util/ft/time_slices.h"

namespace Kestrel {
void writeSliceNorms(XMLWriter& xml, const std::string& group, const std::string& name, const LatticePropagator& quark,
                     int dir)
{
  UnorderedSet slices;
  slices.make(TimeSliceFunc(dir));
  push(xml, group);
  write(xml, name, sumMulti(localNorm2(quark), slices));
  pop(xml);
}
} // namespace Kestrel
