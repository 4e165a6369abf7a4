// The rules that give each pole of an extended overlap operator its weight. They change the iterations, not the quark.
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

// Gives every pole the weight beta = tuningConstant.
class OvExtConstantStrategy : public AbsOvExtTuningStrategy
{
public:
  explicit OvExtConstantStrategy(const Real& tuningConstant) : tuningConstant(tuningConstant) {}
  void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
                  const Real& Mass) const override;

private:
  const Real tuningConstant;
};

// Gives a pole with residue resP the weight beta = 1 / (tuningConstant resP).
class OvExtConstDivByResPStrategy : public AbsOvExtTuningStrategy
{
public:
  explicit OvExtConstDivByResPStrategy(const Real& tuningConstant) : tuningConstant(tuningConstant) {}
  void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
                  const Real& Mass) const override;

private:
  const Real tuningConstant;
};

// Gives a pole with residue resP the weight beta = (1 - Mass) / (2 resP).
class OvExtNeubergerStrategy : public AbsOvExtTuningStrategy
{
public:
  void operator()(multi1d<Real>& beta, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
                  const Real& Mass) const override;
};

// Makes the strategy that "Name" in the input's group "TuningStrategy" asks for.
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
