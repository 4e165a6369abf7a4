/*
 * Computes the tuning parameters beta of the extended overlap operator by three rules and
 * registers each rule under a name. A factory call goes from the name to the matching
 * createStrategy, which reads a constant from the XML if its rule has one. The rules resize beta
 * to the number of residues, so the caller may pass it empty and gets it back empty when there are
 * no poles.
 */
#include "ovext_tuning_strategy.h"

#include "registration.h"

namespace Kestrel {
namespace {
using Reals = multi1d<Real>;

// The constant is looked up relative to the group at path, and a missing or malformed one ends the
// run instead of falling back to a default.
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
} // namespace

// Uses resP for its length alone: the values of the residues have no influence.
void OvExtConstantStrategy::operator()(Reals& beta, const Real&, const Reals& resP, const Reals&, const Real&) const
{
  WrenIO::cout << "Tuning constant is: " << tuningConstant << std::endl;
  beta.resize(resP.size());
  beta = tuningConstant;
  for (int k = 0; k < beta.size(); ++k) WrenIO::cout << "beta[" << k << "] = " << beta[k] << std::endl;
}

void OvExtConstDivByResPStrategy::operator()(Reals& beta, const Real&, const Reals& resP, const Reals&,
                                             const Real&) const
{
  beta.resize(resP.size());
  // Neither the constant nor a residue may be 0. A constant of 2 and a residue of 0.25 give beta =
  // 2.
  for (int k = 0; k < beta.size(); ++k) beta[k] = 1 / toDouble(tuningConstant * resP[k]);
}

void OvExtNeubergerStrategy::operator()(Reals& beta, const Real&, const Reals& resP, const Reals&,
                                        const Real& Mass) const
{
  beta.resize(resP.size());
  // Mass 0.1 and a residue of 0.5 give beta = 0.9. Beta falls to 0 as the mass approaches 1, and a
  // residue of 0 is not allowed.
  for (int k = 0; k < beta.size(); ++k) beta[k] = (1 - toDouble(Mass)) / (2 * toDouble(resP[k]));
}

namespace OvExtConstantStrategyEnv {
const std::string name = "OVEXT_CONSTANT_STRATEGY";
AbsOvExtTuningStrategy* createStrategy(XMLReader& xml, const std::string& path)
{
  return new OvExtConstantStrategy(readTuningConstant(xml, path));
}
// The name is an object of namespace scope, so this must not run before the static objects of this
// source file are constructed.
bool registerAll() { return registerKind<OvExtTuningStrategyFactory, createStrategy>(name); }
} // namespace OvExtConstantStrategyEnv

namespace OvExtConstDivByResPStrategyEnv {
const std::string name = "OVEXT_DIVIDE_BY_CONSTANT_TIMES_RESP_STRATEGY";
AbsOvExtTuningStrategy* createStrategy(XMLReader& xml, const std::string& path)
{
  return new OvExtConstDivByResPStrategy(readTuningConstant(xml, path));
}
bool registerAll() { return registerKind<OvExtTuningStrategyFactory, createStrategy>(name); }
} // namespace OvExtConstDivByResPStrategyEnv

namespace OvExtNeubergerStrategyEnv {
const std::string name = "OVEXT_NEUBERGER_STRATEGY";
// This rule has no constant of its own, so the XML is ignored; the mass arrives with each call.
AbsOvExtTuningStrategy* createStrategy(XMLReader&, const std::string&) { return new OvExtNeubergerStrategy; }
bool registerAll() { return registerKind<OvExtTuningStrategyFactory, createStrategy>(name); }
} // namespace OvExtNeubergerStrategyEnv

bool OvExtTuningStrategyAggregateEnv::registerAll()
{
  // The flag is static so that it outlives the call and registerOnce can recognise a repeated one.
  // A new strategy has to be added to this list to be found by name.
  static bool registered = false;
  return registerOnce(registered, {
                                      OvExtConstantStrategyEnv::registerAll,
                                      OvExtConstDivByResPStrategyEnv::registerAll,
                                      OvExtNeubergerStrategyEnv::registerAll,
                                  });
}
} // namespace Kestrel
