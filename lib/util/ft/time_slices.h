// The lattice in slices across one direction.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Divides the lattice into slices: site x belongs to slice x[dir]. If dir is not from 0 to 3, the whole lattice is one
// slice.
class TimeSliceFunc : public SetFunc
{
public:
  explicit TimeSliceFunc(int dir) : dir(dir) {}
  int operator()(const multi1d<int>& x) const override { return isDirection() ? x[dir] : 0; }
  int numSubsets() const override { return isDirection() ? Layout::lattSize()[dir] : 1; }

private:
  bool isDirection() const { return dir >= 0 && dir < Nd; }

  int dir;
};

inline const UnorderedSet& timeSlices(int dir)
{
  return oncePerLayout(dir, [=] {
    UnorderedSet slices;
    slices.make(TimeSliceFunc(dir));
    return slices;
  });
}
} // namespace Kestrel
