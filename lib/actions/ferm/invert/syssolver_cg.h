// The system solvers by conjugate gradient on the normal equations.
#pragma once

#include "invcg2.h"
#include "syssolver_cg_params.h"
#include "syssolver_env.h"

namespace Kestrel {
// Solves by conjugate gradient: M psi = chi if Solver is a LinOpSystemSolver, M^dag M psi = chi if it is an
// MdagMSystemSolver. Calls `run`, a function that does one conjugate gradient, param.numRestarts times in a row.
// Returns the iterations of all runs and the residual of the last one.
template <class Solver, class Operator, auto run> class CGSystemSolver : public Solver
{
public:
  using Field = typename Operator::Field;
  CGSystemSolver(const Handle<Operator>& M, const SysSolverCGParams& param) : M(M), param(param) {}

  SystemSolverResults_t operator()(Field& psi, const Field& chi) const override
  {
    if constexpr (rightHandSide == RightHandSide::MdagChi) {
      Field Mchi = M->newField();
      (*M)(Mchi, chi, MINUS);
      return runs(psi, Mchi);
    } else
      return runs(psi, chi);
  }
  const OrderedSubset& subset() const override { return M->subset(); }

  // Returns the number of slices of a five-dimensional operator, or 1 for a four-dimensional one.
  int size() const
  {
    if constexpr (isArrayOperator<Operator>)
      return M->size();
    else
      return 1;
  }

protected:
  static constexpr RightHandSide rightHandSide =
      std::is_same_v<Solver, LinOpSystemSolver<typename Operator::Fermion>> ||
              std::is_same_v<Solver, LinOpSystemSolverArray<typename Operator::Fermion>>
          ? RightHandSide::MdagChi
          : RightHandSide::chi;

  SystemSolverResults_t runs(Field& psi, const Field& rhs) const
  {
    SystemSolverResults_t total;
    for (int i = 0; i < param.numRestarts; ++i) {
      const SystemSolverResults_t result = run(*M, rhs, psi, param);
      total.n_count += result.n_count;
      total.resid = result.resid;
    }
    return total;
  }

  const Handle<Operator> M;
  const SysSolverCGParams param;
};

template <class Operator, class Field = typename Operator::Field>
SystemSolverResults_t runCG(const Operator& M, const Field& rhs, Field& psi, const SysSolverCGParams& param)
{
  return InvCG2(M, rhs, psi, param.RsdCG, param.MaxCG);
}
inline SystemSolverResults_t runCGTiming(const LinearOperator<LatticeFermion>& M, const LatticeFermion& rhs,
                                         LatticeFermion& psi, const SysSolverCGParams& param)
{
  return InvCG2_timings(M, rhs, psi, param.MaxCG);
}

// Conjugate gradient for four-dimensional fields, which solves several columns together where the operator can.
template <class Solver, class T>
class CGColumnSolver : public CGSystemSolver<Solver, LinearOperator<T>, runCG<LinearOperator<T>>>
{
public:
  using CGColumnSolver::CGSystemSolver::CGSystemSolver;

  int columnsAtOnce() const override { return columnsOfInvCG2(*this->M); }
  std::vector<SystemSolverResults_t> solveColumns(std::span<T> psi, std::span<const T> chi) const override
  {
    if (columnsAtOnce() == 1 || chi.size() == 1) return SystemSolver<T>::solveColumns(psi, chi);
    return inGroupsOf(columnsAtOnce(), psi, chi, [this](std::span<T> psi, std::span<const T> chi) {
      return InvCG2(*this->M, this->rightHandSide, chi, psi, this->param);
    });
  }
};

template <class T> using LinOpSysSolverCG = CGColumnSolver<LinOpSystemSolver<T>, T>;
template <class T> using MdagMSysSolverCG = CGColumnSolver<MdagMSystemSolver<T>, T>;
template <class T>
using LinOpSysSolverCGArray =
    CGSystemSolver<LinOpSystemSolverArray<T>, LinearOperatorArray<T>, runCG<LinearOperatorArray<T>>>;
template <class T>
using MdagMSysSolverCGArray =
    CGSystemSolver<MdagMSystemSolverArray<T>, LinearOperatorArray<T>, runCG<LinearOperatorArray<T>>>;

// Measures the speed of the conjugate gradient. What it leaves in psi is no solution.
template <class T> using LinOpSysSolverCGTiming = CGSystemSolver<LinOpSystemSolver<T>, LinearOperator<T>, runCGTiming>;
template <class T> using MdagMSysSolverCGTimings = CGSystemSolver<MdagMSystemSolver<T>, LinearOperator<T>, runCGTiming>;

DECLARE_SOLVER(LinOpSysSolverCG, LinOpSystemSolver, LinearOperator)
DECLARE_SOLVER(LinOpSysSolverCGTiming, LinOpSystemSolver, LinearOperator)
DECLARE_SOLVER(LinOpSysSolverCGArray, LinOpSystemSolverArray, LinearOperatorArray)
DECLARE_SOLVER(MdagMSysSolverCG, MdagMSystemSolver, LinearOperator)
DECLARE_SOLVER(MdagMSysSolverCGTimings, MdagMSystemSolver, LinearOperator)
DECLARE_SOLVER(MdagMSysSolverCGArray, MdagMSystemSolverArray, LinearOperatorArray)

namespace LinOpSysSolverCGEnv {
LinOpSystemSolver<LatticeStaggeredFermion>* createStagFerm(XMLReader& xml, const std::string& path,
                                                           Handle<LinearOperator<LatticeStaggeredFermion>> A);
}
} // namespace Kestrel
