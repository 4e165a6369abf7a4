// The momentum source: a standing wave on the whole lattice.
#pragma once

#include "meas/sources/profile_source.h"

namespace Kestrel::MomWallQuarkSourceConstEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  multi1d<int> mom; // in units of 2 pi / L, for all four directions
  int t_dir = -1;

  KESTREL_RECORD_FORMS(Params)
  void members(Members& m);
};

LatticeComplex profile(const Params& param);
template <class T> using SourceConst = ProfileSource<T, Params, profile>;

KESTREL_CREATOR(createProp, QuarkSourceConstruction, SourceConst, LatticePropagator);
} // namespace Kestrel::MomWallQuarkSourceConstEnv
