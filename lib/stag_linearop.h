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

  // Returns M^dag M for several columns at once, on the even sites. The |M psi|^2 that it computes includes the odd
  // sites, since M takes psi there too.
  virtual const LaneNormalOperator<Field>& evenColumns() const = 0;
};
} // namespace Kestrel
