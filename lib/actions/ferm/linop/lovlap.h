// The overlap operators from the coefficients of an approximate sign function, for a program that has an approximation
// of its own. The vectors eigVec are not copied: they have to outlive the operator.
#pragma once

#include "actions/ferm/linop/overlap_linop.h"
#include "fermact.h"

namespace Kestrel {
using OverlapKernel = UnprecWilsonTypeFermAct<LatticeFermion>;

// Makes a sign function from the coefficients of its poles, resP and rootQ, and from low modes of the kernel. It uses
// the first numPoles poles and the first numEig modes.
SignFunction signFunctionOf(OverlapInnerSolverType solver, const OverlapKernel& kernel, OverlapKernel::State state,
                            int numPoles, const Real& linearCoeff, const multi1d<Real>& resP,
                            const multi1d<Real>& rootQ, int numEig, const multi1d<Real>& eigSign,
                            const multi1d<LatticeFermion>& eigVec, int MaxCG, const Real& RsdCG, int ReorthFreq);

// The overlap operator, with a sign function from coefficients that the caller supplies.
template <OverlapInnerSolverType solver> struct OverlapDiracOfNumbers : OverlapDiracLinOp
{
  OverlapDiracOfNumbers(const OverlapKernel& kernel, OverlapKernel::State state, const Real& mass,
                        const auto&... numbers)
      : OverlapDiracLinOp(signFunctionOf(solver, kernel, state, numbers...), state->getFermBC(), mass)
  {
  }
};
using lovlapms = OverlapDiracOfNumbers<OVERLAP_INNER_CG_SINGLE_PASS>;
using lovlap_double_pass = OverlapDiracOfNumbers<OVERLAP_INNER_CG_DOUBLE_PASS>;

template <OverlapInnerSolverType solver> struct Gamma5SignOfNumbers : Gamma5SignLinOp
{
  Gamma5SignOfNumbers(const OverlapKernel& kernel, OverlapKernel::State state, const auto&... numbers)
      : Gamma5SignLinOp(signFunctionOf(solver, kernel, state, numbers...))
  {
  }
};
using lg5eps = Gamma5SignOfNumbers<OVERLAP_INNER_CG_SINGLE_PASS>;
using lg5eps_double_pass = Gamma5SignOfNumbers<OVERLAP_INNER_CG_DOUBLE_PASS>;

template <OverlapInnerSolverType solver> struct ChiralDdagDOfNumbers : OverlapChiralDdagD
{
  ChiralDdagDOfNumbers(const OverlapKernel& kernel, OverlapKernel::State state, const Real& mass, int numPoles,
                       const Real& linearCoeff, const multi1d<Real>& resP, const multi1d<Real>& rootQ, int numEig,
                       const multi1d<Real>& eigSign, const multi1d<LatticeFermion>& eigVec, int MaxCG,
                       const Real& RsdCG, int ReorthFreq, Chirality ichiral)
      : OverlapChiralDdagD(signFunctionOf(solver, kernel, state, numPoles, linearCoeff, resP, rootQ, numEig, eigSign,
                                          eigVec, MaxCG, RsdCG, ReorthFreq),
                           state->getFermBC(), mass, ichiral)
  {
  }
};
using lovddag = ChiralDdagDOfNumbers<OVERLAP_INNER_CG_SINGLE_PASS>;
using lovddag_double_pass = ChiralDdagDOfNumbers<OVERLAP_INNER_CG_DOUBLE_PASS>;
} // namespace Kestrel
