// The wall source: all sites of one slice.
#pragma once

#include "meas/sources/profile_source.h"

namespace Kestrel::WallQuarkSourceConstEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  int j_decay = -1;
  int t_source = -1; // outside the lattice: a source of zero

  KESTREL_RECORD_FORMS(Params)
  void members(Members& m)
  {
    m.version(1, "Params: parameter version ");
    m.required("j_decay", j_decay);
    m.required("t_source", t_source);
  }
};

LatticeComplex profile(const Params& param);
template <class T> using SourceConst = ProfileSource<T, Params, profile>;

KESTREL_CREATOR(createProp, QuarkSourceConstruction, SourceConst, LatticePropagator);
} // namespace Kestrel::WallQuarkSourceConstEnv
