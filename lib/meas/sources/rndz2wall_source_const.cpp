/*
 * Makes a wall of random numbers by drawing noise for the whole lattice and keeping one slice of
 * it.
 */
#include "meas/sources/rndz2wall_source_const.h"

#include "meas/sources/srcfil.h"
#include "meas/sources/z2_src.h"

namespace Kestrel::RandZ2WallQuarkSourceConstEnv {
LatticeComplex profile(const Params& param)
{
  constexpr double sqrtHalf = 0.7071067811865476; // the nearest double, which 1 / sqrt(2.0) is not
  WrenIO::cout << "Rand Z2 Wall source" << std::endl;
  const LatticeInteger t = Layout::latticeCoordinate(param.j_decay);
  LatticeComplex eta;
  z2_src_t(eta);
  printColumns(Ns);
  // A component +-1 +-i times sqrtHalf has the squared modulus 0.5 + 0.5 = 1.
  return where(t == param.t_source, sqrtHalf * eta, Complex(zero));
}

const std::string name = "RAND_Z2_WALL_SOURCE";
bool registerAll() { return registerProfileSource<SourceConst, Params>(name); }
} // namespace Kestrel::RandZ2WallQuarkSourceConstEnv
