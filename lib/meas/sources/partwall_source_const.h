// The partial wall source: all sites of which some coordinates are fixed.
#pragma once

#include "meas/sources/profile_source.h"

namespace Kestrel {
struct FixedDir_t
{
  int dir = 0, coord = 0;

  void members(Members& m)
  {
    m.required("dir", dir);
    m.required("coord", coord);
  }
};
} // namespace Kestrel

namespace Kestrel::PartialWallQuarkSourceConstEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  multi1d<FixedDir_t> FixedDirs;

  KESTREL_RECORD_FORMS(Params)
  void members(Members& m)
  {
    m.version(1, "Params: parameter version ");
    m.required("FixedDirs", FixedDirs);
  }
};

LatticeComplex profile(const Params& param);
template <class T> using SourceConst = ProfileSource<T, Params, profile>;
} // namespace Kestrel::PartialWallQuarkSourceConstEnv
