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

// Solves n staggered systems, a few at a time, starting from zero. For each i, source(i, chi) makes the right-hand
// side, announce(i) comes before the console lines of the solve, and take(i, column) gets the result, whose fields it
// may swap out. Calls of source run ahead of the others.
void solveColumns(const SystemSolver<LatticeStaggeredFermion>& solver, int n,
                  const std::function<void(int, LatticeStaggeredFermion&)>& source,
                  const std::function<void(int)>& announce, const std::function<void(int, SolvedColumn&)>& take);
} // namespace Kestrel
