// The solver of a polynomially preconditioned, Hermitian and positive operator: the plain conjugate gradient.
#pragma once

#include "invcg1.h"
#include "syssolver_cg_params.h"
#include "syssolver_env.h"

namespace Kestrel {
template <class T> class PolyPrecSysSolverCG : public PolyPrecSystemSolver<T>
{
public:
  PolyPrecSysSolverCG(const Handle<LinearOperator<T>>& A, const SysSolverCGParams& invParam) : A(A), invParam(invParam)
  {
  }
  // Solves in one run of the conjugate gradient, whatever numRestarts says.
  SystemSolverResults_t operator()(T& psi, const T& chi) const override
  {
    return InvCG1(*A, chi, psi, invParam.RsdCG, invParam.MaxCG);
  }
  const OrderedSubset& subset() const override { return A->subset(); }

private:
  const Handle<LinearOperator<T>> A;
  const SysSolverCGParams invParam;
};

DECLARE_SOLVER(PolyPrecSysSolverCG, PolyPrecSystemSolver, LinearOperator)

namespace PolyPrecSysSolverEnv { // all kinds
bool registerAll();
}
} // namespace Kestrel
