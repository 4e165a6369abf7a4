/*
 * Builds the profile of a partial wall: it starts from 1 on all sites and zeroes those that miss
 * each listed coordinate in turn, so an empty list leaves 1 everywhere.
 */
#include "meas/sources/partwall_source_const.h"

namespace Kestrel::PartialWallQuarkSourceConstEnv {
LatticeComplex profile(const Params& param)
{
  WrenIO::cout << "Partial Wall source" << std::endl;
  LatticeComplex wall = 1.0;
  for (const auto& [dir, coord] : param.FixedDirs) {
    // dir must pass first, because the next test uses it to index lattSize().
    if (dir < 0 || dir >= Nd) abortRun(name + ": invalid direction, dir=" + std::to_string(dir));
    if (coord < 0 || coord >= Layout::lattSize()[dir])
      abortRun(name + ": invalid coordinate, coord=" + std::to_string(coord));
    wall = where(Layout::latticeCoordinate(dir) == coord, wall, Complex(zero));
  }
  return wall;
}

const std::string name = "PARTIAL_WALL_SOURCE";
bool registerAll() { return registerProfileSource<SourceConst, Params>(name); }
} // namespace Kestrel::PartialWallQuarkSourceConstEnv
