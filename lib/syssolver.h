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
  Real resid = 0;  // what remained at the end
};

// Each solves on its subset, for psi that starts from what the caller put there.
template <class T> class SystemSolver
{
public:
  virtual ~SystemSolver() = default;
  virtual SystemSolverResults_t operator()(T& psi, const T& chi) const = 0;
  virtual const OrderedSubset& subset() const = 0;

  // Any number of sources, with the results and the console lines of solving one after the other.
  virtual std::vector<SystemSolverResults_t> solveColumns(std::span<T> psi, std::span<const T> chi) const
  {
    std::vector<SystemSolverResults_t> results;
    for (std::size_t c = 0; c < chi.size(); ++c) results.push_back((*this)(psi[c], chi[c]));
    return results;
  }
  // The same for a caller with console lines of its own: announce(c) comes before those of column c.
  virtual std::vector<SystemSolverResults_t> solveAnnounced(std::span<T> psi, std::span<const T> chi,
                                                            const std::function<void(int)>& announce) const
  {
    std::vector<SystemSolverResults_t> results;
    for (std::size_t c = 0; c < chi.size(); ++c) announce(c), results.push_back((*this)(psi[c], chi[c]));
    return results;
  }
  // So many are solved together: handing over more at once gains nothing.
  virtual int columnsAtOnce() const { return 1; }
};

// The results of solve(psi, chi) for n columns after the other.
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

// Five-dimensional fields: size() slices.
template <class T> class SystemSolverArray
{
public:
  virtual ~SystemSolverArray() = default;
  virtual int size() const = 0;
  virtual SystemSolverResults_t operator()(multi1d<T>& psi, const multi1d<T>& chi) const = 0;
  virtual const OrderedSubset& subset() const = 0;
};

// One solution for every shift.
template <class T> class MultiSystemSolver
{
public:
  virtual ~MultiSystemSolver() = default;
  virtual SystemSolverResults_t operator()(multi1d<T>& psi, const multi1d<Real>& shifts, const T& chi) const = 0;
  virtual const OrderedSubset& subset() const = 0;
};

// By shift, then slice.
template <class T> class MultiSystemSolverArray
{
public:
  virtual ~MultiSystemSolverArray() = default;
  virtual int size() const = 0;
  virtual SystemSolverResults_t operator()(multi1d<multi1d<T>>& psi, const multi1d<Real>& shifts,
                                           const multi1d<T>& chi) const = 0;
  virtual const OrderedSubset& subset() const = 0;
};

// M psi = chi
template <class T> class LinOpSystemSolver : public virtual SystemSolver<T>
{
};
template <class T> class LinOpSystemSolverArray : public virtual SystemSolverArray<T>
{
};

// M^dag M psi = chi
template <class T> class MdagMSystemSolver : public virtual SystemSolver<T>
{
};
template <class T> class MdagMSystemSolverArray : public virtual SystemSolverArray<T>
{
};

// (M^dag M + shift) psi = chi for every shift
template <class T> class MdagMMultiSystemSolver : public virtual MultiSystemSolver<T>
{
};
template <class T> class MdagMMultiSystemSolverArray : public virtual MultiSystemSolverArray<T>
{
};

// With a polynomial preconditioner.
template <class T> class PolyPrecSystemSolver : public virtual SystemSolver<T>
{
};

// Keyed by the "invType" of an inverter's group. The creators get M itself, the multi-shift ones M^dag M.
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
