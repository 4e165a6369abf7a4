#include "actions/ferm/fermstates/periodic_fermstate.h"

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "registration.h"

namespace Kestrel {
namespace {
template <class T> CreateFermState<T>* createFerm(XMLReader&, const std::string&)
{
  return new CreatePeriodicFermState<T>;
}
} // namespace

const std::string CreatePeriodicFermStateEnv::name = "PERIODIC_FERM_STATE";
bool CreatePeriodicFermStateEnv::registerAll()
{
  return registerKind<CreateFermStateFactory<LatticeFermion>, createFerm<LatticeFermion>>(name);
}

const std::string StaggeredCreatePeriodicFermStateEnv::name = "PERIODIC_FERM_STATE";
bool StaggeredCreatePeriodicFermStateEnv::registerAll()
{
  return registerKind<CreateFermStateFactory<LatticeStaggeredFermion>, createFerm<LatticeStaggeredFermion>>(name);
}
} // namespace Kestrel
