// An operator whose eigenpairs are sought or checked.
#pragma once

#include "linearop.h"
#include "util/ferm/subspace.h"

namespace Kestrel {
// On four- or on five-dimensional vectors.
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

// |A psi - lambda psi|
Real eigenResidual(EigenOperator A, const Real& lambda, ConstSlices psi);
} // namespace Kestrel
