#include "actions/ferm/fermstates/periodic_fermstate.h"

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "registration.h"

namespace Kestrel {
namespace {
template <class T> CreateFermState<T>* create(XMLReader&, const std::string&) { return new CreatePeriodicFermState<T>; }
} // namespace

const std::string CreatePeriodicFermStateEnv::name = "PERIODIC_FERM_STATE";
bool CreatePeriodicFermStateEnv::registerAll()
{
  return registerKind<CreateFermStateFactory<LatticeFermion>, create<LatticeFermion>>(name);
}

const std::string StaggeredCreatePeriodicFermStateEnv::name = "PERIODIC_FERM_STATE";
bool StaggeredCreatePeriodicFermStateEnv::registerAll()
{
  return registerKind<CreateFermStateFactory<LatticeStaggeredFermion>, create<LatticeStaggeredFermion>>(name);
}
} // namespace Kestrel
