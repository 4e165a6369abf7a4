// Rules for the weights beta in the extended overlap operator, one for each pole of its sign function. They change the
// number of iterations, not the propagator.
#pragma once

#include "kestrel.h"
#include "objectfactory.h"

namespace Kestrel {
class AbsOvExtTuningStrategy
{
public:
  virtual ~AbsOvExtTuningStrategy() = default;
  // Chooses beta[k] to scale the operator's slices for pole k of the sign function,
  // y (coeffP + sum resP[k] / (y^2 + rootQ[k])). This only affects speed.
  virtual void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP,
                          const multi1d<Real>& rootQ, const Real& Mass) const = 0;
};

// Uses the weight beta = tuningConstant for every pole in the extended overlap operator's sign function. The weights
// only change how fast a solve converges.
class OvExtConstantStrategy : public AbsOvExtTuningStrategy
{
public:
  explicit OvExtConstantStrategy(const Real& tuningConstant) : tuningConstant(tuningConstant) {}
  void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
                  const Real& Mass) const override;

private:
  const Real tuningConstant;
};

// Uses the weight beta = 1 / (tuningConstant resP) for a pole with residue resP in the extended overlap operator's sign
// function. The weights only change how fast a solve converges.
class OvExtConstDivByResPStrategy : public AbsOvExtTuningStrategy
{
public:
  explicit OvExtConstDivByResPStrategy(const Real& tuningConstant) : tuningConstant(tuningConstant) {}
  void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
                  const Real& Mass) const override;

private:
  const Real tuningConstant;
};

// Uses the weight beta = (1 - Mass) / (2 resP) for a pole with residue resP in the extended overlap operator's sign
// function. The weights only change how fast a solve converges.
class OvExtNeubergerStrategy : public AbsOvExtTuningStrategy
{
public:
  void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
                  const Real& Mass) const override;
};

// Makes a rule for the weights beta of the extended overlap operator, chosen by a name such as
// "OVEXT_NEUBERGER_STRATEGY". The weights only change how fast a solve converges.
using OvExtTuningStrategyFactory = Factory<AbsOvExtTuningStrategy>;

namespace OvExtConstantStrategyEnv {
extern const std::string name;
AbsOvExtTuningStrategy* createStrategy(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace OvExtConstantStrategyEnv
namespace OvExtConstDivByResPStrategyEnv {
extern const std::string name;
AbsOvExtTuningStrategy* createStrategy(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace OvExtConstDivByResPStrategyEnv
namespace OvExtNeubergerStrategyEnv {
extern const std::string name;
AbsOvExtTuningStrategy* createStrategy(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace OvExtNeubergerStrategyEnv
namespace OvExtTuningStrategyAggregateEnv {
bool registerAll();
}
} // namespace Kestrel
