// The normal operator of staggered quarks, M^dag M for M = 2 m + D. The hopping term D is anti-Hermitian and connects
// even with odd sites only, so M^dag M does not mix them.
#pragma once

#include "eo_linearop.h"
#include "lane_operator.h"

namespace Kestrel {
class StaggeredMdagM : public DiffLinearOperator<LatticeStaggeredFermion>
{
public:
  const OrderedSubset& subset() const override { return rb[0]; }

  // M^dag M for several columns side by side, on the even sites. Its first step returns the norm of M psi on all sites,
  // where psi is zero on the odd ones.
  virtual const LaneNormalOperator<Field>& evenColumns() const = 0;
};
} // namespace Kestrel
