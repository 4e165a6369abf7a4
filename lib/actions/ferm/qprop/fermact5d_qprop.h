// Solvers of the full five-dimensional operator, M psi = chi on all sites, from what an action inverts. They return the
// iterations of the inner solver and resid = |M psi - chi|.
#pragma once

#include "eo_linearop.h"
#include "syssolver.h"

namespace Kestrel {
// Solves M psi = chi with the solver invM and measures resid = |M psi - chi|, for fields of size() slices.
template <class T> class FermAct5DQprop : public SystemSolverArray<T>
{
public:
  FermAct5DQprop(const Handle<LinearOperatorArray<T>>& M, const Handle<SystemSolverArray<T>>& invM) : M(M), invM(invM)
  {
  }
  int size() const override { return M->size(); }
  SystemSolverResults_t operator()(multi1d<T>& psi, const multi1d<T>& chi) const override;
  const OrderedSubset& subset() const override { return all; }

private:
  const Handle<LinearOperatorArray<T>> M;
  const Handle<SystemSolverArray<T>> invM;
};

// Solves M psi = chi for an even-odd operator M: first its Schur complement on the odd sites, then the even sites.
template <class T, class P = GaugeField, class Q = GaugeField> class PrecFermAct5DQprop : public SystemSolverArray<T>
{
public:
  PrecFermAct5DQprop(const Handle<EvenOddPrecLinearOperatorArray<T, P, Q>>& M, const Handle<SystemSolverArray<T>>& invM)
      : M(M), invM(invM)
  {
  }
  int size() const override { return M->size(); }
  SystemSolverResults_t operator()(multi1d<T>& psi, const multi1d<T>& chi) const override;
  const OrderedSubset& subset() const override { return all; }

private:
  const Handle<EvenOddPrecLinearOperatorArray<T, P, Q>> M;
  const Handle<SystemSolverArray<T>> invM;
};
} // namespace Kestrel
