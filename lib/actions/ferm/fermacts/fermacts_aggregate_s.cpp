#include "fermacts_aggregate_s.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "actions/ferm/invert/multi_syssolver_aggregate.h"
#include "actions/ferm/invert/syssolver_aggregate.h"
#include "asqtad_fermact_s.h"
#include "klein_gordon_fermact_s.h"
#include "registration.h"

namespace Kestrel {
namespace {
template <class Product, class Action, class Params> Product* create(XMLReader& xml, const std::string& path)
{
  const auto creator = StaggeredCreateFermStateEnv::reader(xml, path);
  return new Action(creator, Params(xml, path));
}

template <class Action, class Params> bool registerAction(const std::string& name)
{
  using Any = FermionAction<LatticeStaggeredFermion>;
  return registerKind<Factory<Any>, create<Any, Action, Params>>(name) &
         registerKind<StaggeredTypeFermActFactory, create<StaggeredTypeFermAct, Action, Params>>(name);
}
} // namespace

const std::string AsqtadFermActEnv::name = "ASQTAD";
bool AsqtadFermActEnv::registerAll() { return registerAction<AsqtadFermAct, AsqtadFermActParams>(name); }

const std::string KleinGordonFermActEnv::name = "KLEIN_GORDON";
bool KleinGordonFermActEnv::registerAll() { return registerAction<KleinGordonFermAct, KleinGordonFermActParams>(name); }

bool StaggeredTypeFermActsEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      LinOpSysSolverEnv::registerAll,
                                      MdagMSysSolverEnv::registerAll,
                                      MdagMMultiSysSolverEnv::registerAll,
                                      StaggeredTypeFermBCEnv::registerAll,
                                      StaggeredCreateFermStateEnv::registerAll,
                                      AsqtadFermActEnv::registerAll,
                                      KleinGordonFermActEnv::registerAll,
                                  });
}
} // namespace Kestrel
