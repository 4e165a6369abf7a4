// The normal operator of staggered quarks. For M = 2 m + D with an anti-Hermitian D between the checkerboards, M^dag M
// does not mix them.
#pragma once

#include "eo_linearop.h"
#include "lane_operator.h"

namespace Kestrel {
class StaggeredMdagM : public DiffLinearOperator<LatticeStaggeredFermion>
{
public:
  const OrderedSubset& subset() const override { return rb[0]; }

  // The same for columns side by side. Its M is (2 m, D_oe): the one for fields that vanish on the odd sites.
  virtual const LaneNormalOperator<Field>& evenColumns() const = 0;
};
} // namespace Kestrel
