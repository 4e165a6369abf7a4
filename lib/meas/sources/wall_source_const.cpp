/*
 * Gives 1 where the coordinate j_decay equals t_source and 0 elsewhere, the number that
 * ProfileSource multiplies by the unit matrix.
 */
#include "meas/sources/wall_source_const.h"

namespace Kestrel::WallQuarkSourceConstEnv {
LatticeComplex profile(const Params& param)
{
  WrenIO::cout << "Wall source" << std::endl;
  return where(Layout::latticeCoordinate(param.j_decay) == param.t_source, Complex(1.0), Complex(zero));
}

const std::string name = "WALL_SOURCE";
bool registerAll() { return registerProfileSource<SourceConst, Params>(name); }
} // namespace Kestrel::WallQuarkSourceConstEnv
