#include "ovext_tuning_strategy.h"

#include "registration.h"

namespace Kestrel {
namespace {
using Reals = multi1d<Real>;

Real readTuningConstant(XMLReader& xml, const std::string& path)
{
  try {
    XMLReader group(xml, path);
    Real constant;
    read(group, "./TuningConstant", constant);
    return constant;
  } catch (const std::string& e) {
    abortRun("Caught Exception reading XML: " + e);
  }
}

struct OvExtConstantStrategy : AbsOvExtTuningStrategy
{
  OvExtConstantStrategy(XMLReader& xml, const std::string& path) : tuningConstant(readTuningConstant(xml, path)) {}
  void operator()(Reals& beta, const Real&, const Reals& resP, const Reals&, const Real&) const override
  {
    WrenIO::cout << "Tuning constant is: " << tuningConstant << std::endl;
    beta.resize(resP.size());
    beta = tuningConstant;
    for (int k = 0; k < beta.size(); ++k) WrenIO::cout << "beta[" << k << "] = " << beta[k] << std::endl;
  }
  const Real tuningConstant;
};

struct OvExtConstDivByResPStrategy : AbsOvExtTuningStrategy
{
  OvExtConstDivByResPStrategy(XMLReader& xml, const std::string& path) : tuningConstant(readTuningConstant(xml, path))
  {
  }
  void operator()(Reals& beta, const Real&, const Reals& resP, const Reals&, const Real&) const override
  {
    beta.resize(resP.size());
    for (int k = 0; k < beta.size(); ++k) beta[k] = 1 / toDouble(tuningConstant * resP[k]);
  }
  const Real tuningConstant;
};

struct OvExtNeubergerStrategy : AbsOvExtTuningStrategy
{
  OvExtNeubergerStrategy(XMLReader&, const std::string&) {}
  void operator()(Reals& beta, const Real&, const Reals& resP, const Reals&, const Real& Mass) const override
  {
    beta.resize(resP.size());
    for (int k = 0; k < beta.size(); ++k) beta[k] = (1 - toDouble(Mass)) / (2 * toDouble(resP[k]));
  }
};

template <class Strategy> AbsOvExtTuningStrategy* createStrategy(XMLReader& xml, const std::string& path)
{
  return new Strategy(xml, path);
}
template <class Strategy> bool registerStrategy(const std::string& name)
{
  return registerKind<OvExtTuningStrategyFactory, createStrategy<Strategy>>(name);
}
} // namespace

bool OvExtTuningStrategyAggregateEnv::registerAll()
{
  bool success = registerStrategy<OvExtConstantStrategy>("OVEXT_CONSTANT_STRATEGY");
  success &= registerStrategy<OvExtConstDivByResPStrategy>("OVEXT_DIVIDE_BY_CONSTANT_TIMES_RESP_STRATEGY");
  success &= registerStrategy<OvExtNeubergerStrategy>("OVEXT_NEUBERGER_STRATEGY");
  return success;
}
} // namespace Kestrel
