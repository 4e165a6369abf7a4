// The signs of staggered fermions.
#pragma once

#include "kestrel.h"

namespace Kestrel::StagPhases {
// The staggered signs alpha(mu) = (-1)^(x_0 + .. + x_(mu-1)), computed at their first use.
struct alphaClass
{
  static const multi1d<LatticeInteger>& init(); // for all directions
  static const LatticeInteger& alpha(int mu) { return init()[mu]; }
};
// The staggered signs beta(mu) = (-1)^(x_(mu+1) + .. + x_3), computed at their first use.
struct betaClass
{
  static const multi1d<LatticeInteger>& init();
  static const LatticeInteger& beta(int mu) { return init()[mu]; }
};

inline const LatticeInteger& alpha(int mu) { return alphaClass::alpha(mu); }
inline const LatticeInteger& beta(int mu) { return betaClass::beta(mu); }
} // namespace Kestrel::StagPhases
