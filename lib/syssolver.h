// Solvers of linear systems with a fermion matrix M, and the factories that make them by name.
#pragma once

#include "handle.h"
#include "linearop.h"
#include "objectfactory.h"

#include <functional>
#include <span>
#include <vector>

namespace Kestrel {
struct SystemSolverResults_t
{
  int n_count = 0; // iterations
  Real resid = 0;  // the norm of the residual at the end
};

// Solves a linear system on the sites of subset(). psi is the first guess and becomes the solution.
template <class T> class SystemSolver
{
public:
  virtual ~SystemSolver() = default;
  virtual SystemSolverResults_t operator()(T& psi, const T& chi) const = 0;
  virtual const OrderedSubset& subset() const = 0;

  // Solves for any number of sources, several at once if the solver can. Results and console lines are those of solving
  // for one source after the other.
  virtual std::vector<SystemSolverResults_t> solveColumns(std::span<T> psi, std::span<const T> chi) const
  {
    std::vector<SystemSolverResults_t> results;
    for (std::size_t c = 0; c < chi.size(); ++c) results.push_back((*this)(psi[c], chi[c]));
    return results;
  }
  // Solves for any number of sources. Calls announce(c) before anything is printed about source c, so that the caller
  // can head those lines.
  virtual std::vector<SystemSolverResults_t> solveAnnounced(std::span<T> psi, std::span<const T> chi,
                                                            const std::function<void(int)>& announce) const
  {
    std::vector<SystemSolverResults_t> results;
    for (std::size_t c = 0; c < chi.size(); ++c) announce(c), results.push_back((*this)(psi[c], chi[c]));
    return results;
  }
  // How many sources the solver works on at once: handing over more gains nothing.
  virtual int columnsAtOnce() const { return 1; }
};

// Solves a linear system for any number of sources chi, in groups of n: each call of solve(psi, chi) solves for one
// group. Returns the results for all sources.
template <class T, class Solve>
std::vector<SystemSolverResults_t> inGroupsOf(std::size_t n, std::span<T> psi, std::span<const T> chi,
                                              const Solve& solve)
{
  std::vector<SystemSolverResults_t> results;
  for (std::size_t first = 0; first < chi.size(); first += n) {
    const std::size_t count = std::min(n, chi.size() - first);
    for (const SystemSolverResults_t& result : solve(psi.subspan(first, count), chi.subspan(first, count)))
      results.push_back(result);
  }
  return results;
}

// Solves a linear system for five-dimensional fields: arrays of size() slices.
template <class T> class SystemSolverArray
{
public:
  virtual ~SystemSolverArray() = default;
  virtual int size() const = 0;
  virtual SystemSolverResults_t operator()(multi1d<T>& psi, const multi1d<T>& chi) const = 0;
  virtual const OrderedSubset& subset() const = 0;
};

// Solves a linear system for several shifts at once: psi[i] is the solution for shifts[i].
template <class T> class MultiSystemSolver
{
public:
  virtual ~MultiSystemSolver() = default;
  virtual SystemSolverResults_t operator()(multi1d<T>& psi, const multi1d<Real>& shifts, const T& chi) const = 0;
  virtual const OrderedSubset& subset() const = 0;
};

// Solves a five-dimensional linear system for several shifts at once: psi[i][s] is slice s of the solution for
// shifts[i].
template <class T> class MultiSystemSolverArray
{
public:
  virtual ~MultiSystemSolverArray() = default;
  virtual int size() const = 0;
  virtual SystemSolverResults_t operator()(multi1d<multi1d<T>>& psi, const multi1d<Real>& shifts,
                                           const multi1d<T>& chi) const = 0;
  virtual const OrderedSubset& subset() const = 0;
};

// Solves M psi = chi.
template <class T> class LinOpSystemSolver : public virtual SystemSolver<T>
{
};
template <class T> class LinOpSystemSolverArray : public virtual SystemSolverArray<T>
{
};

// Solves M^dag M psi = chi.
template <class T> class MdagMSystemSolver : public virtual SystemSolver<T>
{
};
template <class T> class MdagMSystemSolverArray : public virtual SystemSolverArray<T>
{
};

// Solves (M^dag M + shift) psi = chi for every shift.
template <class T> class MdagMMultiSystemSolver : public virtual MultiSystemSolver<T>
{
};
template <class T> class MdagMMultiSystemSolverArray : public virtual MultiSystemSolverArray<T>
{
};

// Solves a linear system for an operator with a polynomial preconditioner.
template <class T> class PolyPrecSystemSolver : public virtual SystemSolver<T>
{
};

// Makes a solver for the operator M by its name, the input's "invType". A multi-shift solver of a Wilson-type action is
// given M^dag M instead.
template <class Solver, class Operator> using SolverFactory = Factory<Solver, Handle<Operator>>;

template <class T> using LinOpSystemSolverFactory = SolverFactory<LinOpSystemSolver<T>, LinearOperator<T>>;
template <class T> using MdagMSystemSolverFactory = SolverFactory<MdagMSystemSolver<T>, LinearOperator<T>>;
template <class T> using MdagMMultiSystemSolverFactory = SolverFactory<MdagMMultiSystemSolver<T>, LinearOperator<T>>;
template <class T> using PolyPrecSystemSolverFactory = SolverFactory<PolyPrecSystemSolver<T>, LinearOperator<T>>;

template <class T>
using LinOpSystemSolverArrayFactory = SolverFactory<LinOpSystemSolverArray<T>, LinearOperatorArray<T>>;
template <class T>
using MdagMSystemSolverArrayFactory = SolverFactory<MdagMSystemSolverArray<T>, LinearOperatorArray<T>>;
template <class T>
using MdagMMultiSystemSolverArrayFactory = SolverFactory<MdagMMultiSystemSolverArray<T>, LinearOperatorArray<T>>;
} // namespace Kestrel
