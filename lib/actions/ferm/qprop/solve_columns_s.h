// Any number of staggered systems, with only as many fields at a time as the solver takes together.
#pragma once

#include "syssolver.h"

#include <functional>

namespace Kestrel {
using StaggeredSolver = Handle<SystemSolver<LatticeStaggeredFermion>>;

struct SolvedColumn
{
  LatticeStaggeredFermion chi, psi;
  SystemSolverResults_t result = {};
  double seconds = 0; // its share of the time of the columns solved together
};

// Solves n staggered systems, a few at a time, starting from zero. For system i it calls source(i, chi) to get the
// right-hand side, announce(i) before the solver prints lines about it, and take(i, column) to hand over the result.
// The right-hand sides of systems that are solved together are all made first.
void solveColumns(const SystemSolver<LatticeStaggeredFermion>& solver, int n,
                  const std::function<void(int, LatticeStaggeredFermion&)>& source,
                  const std::function<void(int)>& announce, const std::function<void(int, SolvedColumn&)>& take);
} // namespace Kestrel
