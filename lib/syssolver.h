// Solvers of linear systems with a fermion matrix M, and the factories that make them by name.
#pragma once

#include "handle.h"
#include "linearop.h"
#include "objectfactory.h"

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
};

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
