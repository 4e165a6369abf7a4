// An operator whose eigenpairs are sought or checked.
#pragma once

#include "linearop.h"
#include "util/ferm/subspace.h"

namespace Kestrel {
// An operator on four- or on five-dimensional fermions, for code that looks for eigenvectors of either.
class EigenOperator
{
public:
  EigenOperator(const LinearOperator<LatticeFermion>& A) : single(&A) {}
  EigenOperator(const LinearOperatorArray<LatticeFermion>& A) : array(&A) {}

  auto visit(auto f) const { return single ? f(*single) : f(*array); }
  const OrderedSubset& subset() const { return single ? single->subset() : array->subset(); }
  bool isArray() const { return array; }
  multi1d<LatticeFermion> operator()(ConstSlices psi) const;

private:
  const LinearOperator<LatticeFermion>* single = nullptr;
  const LinearOperatorArray<LatticeFermion>* array = nullptr;
};

// The norm of A psi - lambda psi: how far psi is from an eigenvector.
Real eigenResidual(EigenOperator A, const Real& lambda, ConstSlices psi);
} // namespace Kestrel
