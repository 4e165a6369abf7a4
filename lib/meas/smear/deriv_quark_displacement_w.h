// The quark displacements "...-DERIV": covariant derivatives with gamma matrices, the halves of meson operators.
#pragma once

#include "io/members.h"
#include "plusminus.h"

namespace Kestrel::DerivQuarkDisplacementEnv {
bool registerAll();

// Of the kinds that sum over all directions of space.
struct Params
{
  std::string DisplacementType;
  int deriv_length = 0; // hops of every difference

  void members(Members& m)
  {
    m.version(1, "Params: parameter version ");
    m.required("DisplacementType", DisplacementType);
    m.required("deriv_length", deriv_length);
  }
};

// Of the others.
struct ParamsDir
{
  std::string DisplacementType;
  int deriv_dir = -1; // a direction, or a row of the representation
  int deriv_length = 0;

  void members(Members& m)
  {
    m.version(1, "ParamsDir: parameter version ");
    m.required("DisplacementType", DisplacementType);
    m.required("deriv_dir", deriv_dir);
    m.required("deriv_length", deriv_length);
  }
};

// The sign as a number. What is none ends the run.
int plusMinus(PlusMinus isign);
} // namespace Kestrel::DerivQuarkDisplacementEnv
