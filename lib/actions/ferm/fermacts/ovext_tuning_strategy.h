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
  // Computes the weights beta of the extended overlap operator, one for each pole of its sign function, which is
  // y (coeffP + sum resP[k] / (y^2 + rootQ[k])).
  virtual void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP,
                          const multi1d<Real>& rootQ, const Real& Mass) const = 0;
};

// Gives every pole of the sign function the weight beta = tuningConstant in the extended overlap operator. The weights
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

// Gives a pole of the sign function with residue resP the weight beta = 1 / (tuningConstant resP) in the extended
// overlap operator. The weights only change how fast a solve converges.
class OvExtConstDivByResPStrategy : public AbsOvExtTuningStrategy
{
public:
  explicit OvExtConstDivByResPStrategy(const Real& tuningConstant) : tuningConstant(tuningConstant) {}
  void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
                  const Real& Mass) const override;

private:
  const Real tuningConstant;
};

// Gives a pole of the sign function with residue resP the weight beta = (1 - Mass) / (2 resP) in the extended overlap
// operator. The weights only change how fast a solve converges.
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
