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
  double seconds = 0; // its share of those solved together
};

// For i from 0 to n - 1: source(i, chi) makes a right-hand side, announce(i) precedes the console lines of its solve,
// which starts from zero, and take(i, column) may keep the fields by swapping them. Each of the three is called in the
// order of i, but source runs ahead of the others.
void solveColumns(const SystemSolver<LatticeStaggeredFermion>& solver, int n,
                  const std::function<void(int, LatticeStaggeredFermion&)>& source,
                  const std::function<void(int)>& announce, const std::function<void(int, SolvedColumn&)>& take);
} // namespace Kestrel
