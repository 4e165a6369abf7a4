/*
 * Packs a caller's coefficients, low modes and solver settings into one SignFunction, after
 * checking the counts against the arrays, so that a count too large ends the run before an element
 * is read.
 */
#include "actions/ferm/linop/lovlap.h"

namespace Kestrel {
SignFunction signFunctionOf(OverlapInnerSolverType solver, const OverlapKernel& kernel, OverlapKernel::State state,
                            int numPoles, const Real& linearCoeff, const multi1d<Real>& resP,
                            const multi1d<Real>& rootQ, int numEig, const multi1d<Real>& eigSign,
                            const multi1d<LatticeFermion>& eigVec, int MaxCG, const Real& RsdCG, int ReorthFreq)
{
  if (numPoles < 1 || numPoles > std::min(resP.size(), rootQ.size()))
    abortRun("Overlap operator: numPoles = " + std::to_string(numPoles) + " is not from 1 to the poles given");
  // Zero modes are allowed and leave eigSign and eigVec empty, whereas at least one pole is
  // required.
  if (numEig < 0 || numEig > std::min(eigSign.size(), eigVec.size()))
    abortRun("Overlap operator: numEig = " + std::to_string(numEig) + " is not from 0 to the modes given");
  if (ReorthFreq == 0) abortRun("Overlap operator: ReorthFreq must not be 0");

  const auto first = [](int n, const multi1d<Real>& all) {
    std::vector<double> numbers;
    for (int i = 0; i < n; ++i) numbers.push_back(toDouble(all[i]));
    return numbers;
  };
  // The coefficients are copied as doubles, but eigVec only refers to the caller's vectors. The
  // handle owns the kernel operator made here.
  return {.M = Handle<LinearOperator<LatticeFermion>>(kernel.linOp(state)),
          .linearCoeff = toDouble(linearCoeff),
          .resP = first(numPoles, resP),
          .rootQ = first(numPoles, rootQ),
          .eigSign = first(numEig, eigSign),
          .eigVec = ConstVectorSet(eigVec).first(numEig),
          .SolverType = solver,
          .MaxCG = MaxCG,
          .RsdCG = toDouble(RsdCG),
          .ReorthFreq = ReorthFreq};
}
} // namespace Kestrel
