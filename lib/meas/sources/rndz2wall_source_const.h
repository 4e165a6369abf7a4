// The random wall source: one complex Z2 number of modulus 1 at every site of a slice.
#pragma once

#include "meas/sources/profile_source.h"

namespace Kestrel::RandZ2WallQuarkSourceConstEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  Seed ran_seed; // where the random numbers stood at the reading: a record only
  int j_decay = -1;
  int t_source = -1;

  KESTREL_RECORD_FORMS(Params)
  void members(Members& m)
  {
    m.version(1, "Params: parameter version ");
    if (m.reading()) RNG::savern(ran_seed);
    m.echo("ran_seed", ran_seed);
    m.required("j_decay", j_decay);
    m.required("t_source", t_source);
  }
};

LatticeComplex profile(const Params& param);
template <class T> using SourceConst = ProfileSource<T, Params, profile>;
} // namespace Kestrel::RandZ2WallQuarkSourceConstEnv
