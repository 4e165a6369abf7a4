// Solvers of the full four-dimensional operator, M psi = chi on all sites, from what an action inverts. They return the
// iterations of the inner solver and resid = |M psi - chi|.
#pragma once

#include "eo_linearop.h"
#include "syssolver.h"

namespace Kestrel {
// Solves M psi = chi with the solver invM, and returns resid = |M psi - chi|. Where the boundary condition holds
// fermions at zero, the source is ignored, but still counts in resid.
template <class T> class FermActQprop : public SystemSolver<T>
{
public:
  FermActQprop(const Handle<LinearOperator<T>>& M, const Handle<SystemSolver<T>>& invM,
               const Handle<FermBC<T>>& bc = {})
      : M(M), invM(invM), bc(bc)
  {
  }
  SystemSolverResults_t operator()(T& psi, const T& chi) const override
  {
    return solveColumns({&psi, 1}, {&chi, 1})[0];
  }
  std::vector<SystemSolverResults_t> solveColumns(std::span<T> psi, std::span<const T> chi) const override;
  int columnsAtOnce() const override { return invM->columnsAtOnce(); }
  const OrderedSubset& subset() const override { return all; }

private:
  const Handle<LinearOperator<T>> M;
  const Handle<SystemSolver<T>> invM;
  const Handle<FermBC<T>> bc;
};

// Solves M psi = chi for an even-odd operator M: first its Schur complement on the odd sites, then the even sites.
template <class T, class P = GaugeField, class Q = GaugeField> class PrecFermActQprop : public SystemSolver<T>
{
public:
  PrecFermActQprop(const Handle<EvenOddPrecLinearOperator<T, P, Q>>& M, const Handle<LinOpSystemSolver<T>>& invM)
      : M(M), invM(invM)
  {
  }
  SystemSolverResults_t operator()(T& psi, const T& chi) const override
  {
    return solveColumns({&psi, 1}, {&chi, 1})[0];
  }
  std::vector<SystemSolverResults_t> solveColumns(std::span<T> psi, std::span<const T> chi) const override;
  int columnsAtOnce() const override { return invM->columnsAtOnce(); }
  const OrderedSubset& subset() const override { return all; }

private:
  void oddSource(T& source, const T& chi) const;
  Real complete(T& psi, const T& chi) const;

  const Handle<EvenOddPrecLinearOperator<T, P, Q>> M;
  const Handle<LinOpSystemSolver<T>> invM;
};
} // namespace Kestrel
