// The multi-shift system solvers: (M^dag M + shift) psi = chi by the multi-shift conjugate gradient.
#pragma once

#include "minvcg.h"
#include "syssolver_cg_params.h"
#include "syssolver_env.h"

namespace Kestrel {
// Returns a residual target for each shift. RsdCG has to hold one for each, or a single one for all; else the run ends.
multi1d<Real> targetsOfShifts(const multi1d<Real>& RsdCG, int shifts);

// Solves (M^dag M + shift) psi = chi for several shifts at once. Solver is the interface that it implements, and
// Operator the type of M^dag M. It returns the iterations, but no residual: resid is 0.
template <class Solver, class Operator> class MultiCGSystemSolver : public Solver
{
public:
  using Field = typename Operator::Field;
  MultiCGSystemSolver(const Handle<Operator>& A, const MultiSysSolverCGParams& invParam) : A(A), invParam(invParam) {}

  SystemSolverResults_t operator()(multi1d<Field>& psi, const multi1d<Real>& shifts, const Field& chi) const override
  {
    SystemSolverResults_t result;
    MInvCG(*A, chi, psi, shifts, targetsOfShifts(invParam.RsdCG, shifts.size()), invParam.MaxCG, result.n_count);
    return result;
  }
  const OrderedSubset& subset() const override { return A->subset(); }

protected:
  const Handle<Operator> A;
  const MultiSysSolverCGParams invParam;
};

template <class T> using MdagMMultiSysSolverCG = MultiCGSystemSolver<MdagMMultiSystemSolver<T>, LinearOperator<T>>;

template <class T>
class MdagMMultiSysSolverCGArray : public MultiCGSystemSolver<MdagMMultiSystemSolverArray<T>, LinearOperatorArray<T>>
{
public:
  using MdagMMultiSysSolverCGArray::MultiCGSystemSolver::MultiCGSystemSolver;
  int size() const override { return this->A->size(); }
};

DECLARE_SOLVER(MdagMMultiSysSolverCG, MdagMMultiSystemSolver, LinearOperator)
DECLARE_SOLVER(MdagMMultiSysSolverCGArray, MdagMMultiSystemSolverArray, LinearOperatorArray)
} // namespace Kestrel
