// The rules that give each pole of an extended overlap operator its weight. They change the iterations, not the quark.
#pragma once

#include "kestrel.h"
#include "objectfactory.h"

namespace Kestrel {
class AbsOvExtTuningStrategy
{
public:
  virtual ~AbsOvExtTuningStrategy() = default;
  // Sizes beta like resP.
  virtual void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP,
                          const multi1d<Real>& rootQ, const Real& Mass) const = 0;
};

// Keyed by the "Name" of a group "TuningStrategy".
using OvExtTuningStrategyFactory = Factory<AbsOvExtTuningStrategy>;

namespace OvExtTuningStrategyAggregateEnv {
bool registerAll();
}
} // namespace Kestrel
