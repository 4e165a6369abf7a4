// The sign function of a Hermitian kernel H = gamma5 M: what every four-dimensional overlap operator applies.
#pragma once

#include "handle.h"
#include "io/enum_io/enum_overlapinnersolvertype_io.h"
#include "linearop.h"
#include "util/ferm/subspace.h"

#include <optional>

namespace Kestrel {
// The sign function eps(H) of a Hermitian kernel H = gamma5 M. On a low mode eigVec[i] it is eigSign[i]; on all that is
// orthogonal to the modes it is H (linearCoeff + sum resP[s] / (H^2 + rootQ[s])).
struct SignFunction
{
  Handle<LinearOperator<LatticeFermion>> M;
  double linearCoeff = 0;
  std::vector<double> resP, rootQ; // at least one pole; rootQ falls
  std::vector<double> eigSign;
  ConstVectorSet eigVec; // the low modes, orthonormal; not a copy

  OverlapInnerSolverType SolverType = OVERLAP_INNER_CG_SINGLE_PASS;
  int MaxCG = 0;       // a single pass takes one iteration more; to reach it is no error
  double RsdCG = 0;    // the precision of an operator whose caller names none
  int ReorthFreq = 10; // iterations between two projections out of eigVec

  // chi = eps(H) x, solved for every pole until its squared residual is below rsd_sq. Returns the number of iterations,
  // or nothing if there was nothing to solve.
  std::optional<int> operator()(LatticeFermion& chi, LatticeFermion x, double rsd_sq) const;
};
} // namespace Kestrel
