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

  // Returns M^dag M as an operator that works on several fermions at once, on their even sites.
  virtual const LaneNormalOperator<Field>& evenColumns() const = 0;
};
} // namespace Kestrel
