// Rules for the tuning parameters beta of the extended overlap operator, one for each pole of its sign function. They
// change the speed, not the propagator.
#pragma once

#include "kestrel.h"
#include "objectfactory.h"

namespace Kestrel {
class AbsOvExtTuningStrategy
{
public:
  virtual ~AbsOvExtTuningStrategy() = default;
  // Chooses the tuning parameter beta[k] for each pole k of the sign function
  // y (coeffP + sum resP[k] / (y^2 + rootQ[k])). It only affects speed.
  virtual void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP,
                          const multi1d<Real>& rootQ, const Real& Mass) const = 0;
};

// Sets the tuning parameter beta of the extended overlap operator to tuningConstant for every pole. It only changes how
// fast a solve converges.
class OvExtConstantStrategy : public AbsOvExtTuningStrategy
{
public:
  explicit OvExtConstantStrategy(const Real& tuningConstant) : tuningConstant(tuningConstant) {}
  void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
                  const Real& Mass) const override;

private:
  const Real tuningConstant;
};

// Sets the tuning parameter beta of the extended overlap operator to 1 / (tuningConstant resP) for a pole with residue
// resP. It only changes how fast a solve converges.
class OvExtConstDivByResPStrategy : public AbsOvExtTuningStrategy
{
public:
  explicit OvExtConstDivByResPStrategy(const Real& tuningConstant) : tuningConstant(tuningConstant) {}
  void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
                  const Real& Mass) const override;

private:
  const Real tuningConstant;
};

// Sets the tuning parameter beta of the extended overlap operator to (1 - Mass) / (2 resP) for a pole with residue
// resP. It only changes how fast a solve converges.
class OvExtNeubergerStrategy : public AbsOvExtTuningStrategy
{
public:
  void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
                  const Real& Mass) const override;
};

// Makes a rule for the tuning parameters beta of the extended overlap operator, from a name such as
// "OVEXT_NEUBERGER_STRATEGY". They only change how fast a solve converges.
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
