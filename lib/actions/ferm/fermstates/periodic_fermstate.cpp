/*
 * Enters the periodic state into the factories for Wilson-type and staggered fermions. Its
 * creators ignore the XML reader and the path, since the state has no parameters.
 */
#include "actions/ferm/fermstates/periodic_fermstate.h"

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "registration.h"

namespace Kestrel {
const std::string CreatePeriodicFermStateEnv::name = "PERIODIC_FERM_STATE";
CreateFermState<LatticeFermion>* CreatePeriodicFermStateEnv::createFerm(XMLReader&, const std::string&)
{
  return new CreatePeriodicFermState<LatticeFermion>;
}
bool CreatePeriodicFermStateEnv::registerAll()
{
  return registerKind<CreateFermStateFactory<LatticeFermion>, createFerm>(name);
}

// The same string as for the Wilson-type kind does not clash, because each fermion type has a
// factory of its own.
const std::string StaggeredCreatePeriodicFermStateEnv::name = "PERIODIC_FERM_STATE";
CreateFermState<LatticeStaggeredFermion>* StaggeredCreatePeriodicFermStateEnv::createStag(XMLReader&,
                                                                                          const std::string&)
{
  return new CreatePeriodicFermState<LatticeStaggeredFermion>;
}
bool StaggeredCreatePeriodicFermStateEnv::registerAll()
{
  return registerKind<CreateFermStateFactory<LatticeStaggeredFermion>, createStag>(name);
}
} // namespace Kestrel
