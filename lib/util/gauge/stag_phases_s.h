// The signs of staggered fermions.
#pragma once

#include "kestrel.h"

namespace Kestrel::StagPhases {
// (-1) to the sum of the coordinates below mu, and of those above mu. Computed once a layout.
struct alphaClass
{
  static const multi1d<LatticeInteger>& init(); // of all directions
  static const LatticeInteger& alpha(int mu) { return init()[mu]; }
};
struct betaClass
{
  static const multi1d<LatticeInteger>& init();
  static const LatticeInteger& beta(int mu) { return init()[mu]; }
};

inline const LatticeInteger& alpha(int mu) { return alphaClass::alpha(mu); }
inline const LatticeInteger& beta(int mu) { return betaClass::beta(mu); }
} // namespace Kestrel::StagPhases
