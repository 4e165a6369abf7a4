// How far an approximate sign function is from squaring to one.
#pragma once

#include "handle.h"
#include "linearop.h"

namespace Kestrel {
// (1 - eps^2) / 4, where eps = gamma5 (2 D - 1) is the approximate sign function in a massless overlap operator D.
class lDeltaLs : public LinearOperator<LatticeFermion>
{
public:
  using LinearOperator::operator();
  explicit lDeltaLs(LinearOperator* D) : D(D) {} // takes over D
  explicit lDeltaLs(const Handle<LinearOperator>& D) : D(D) {}

  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus) const override;
  const OrderedSubset& subset() const override { return all; }

private:
  Handle<LinearOperator> D;
};
} // namespace Kestrel
