/*
 * Enters the unsmeared state with a boundary condition into the factories of both fermion types.
 * Each creator reads its boundary condition from the XML at the path that it is given.
 */
#include "actions/ferm/fermstates/simple_fermstate.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "registration.h"

namespace Kestrel {
namespace CreateSimpleFermStateEnv {
CreateFermState<LatticeFermion>* createFerm(XMLReader& xml, const std::string& path)
{
  return new CreateSimpleFermState<LatticeFermion>(WilsonTypeFermBCEnv::reader(xml, path));
}

// The extern declaration in the header gives this constant external linkage;
// CreateFermStateEnv::reader also needs it as its default kind.
const std::string name = "SIMPLE_FERM_STATE";
bool registerAll() { return registerKind<CreateFermStateFactory<LatticeFermion>, createFerm>(name); }
} // namespace CreateSimpleFermStateEnv

namespace StaggeredCreateSimpleFermStateEnv {
CreateFermState<LatticeStaggeredFermion>* createStag(XMLReader& xml, const std::string& path)
{
  return new CreateSimpleFermState<LatticeStaggeredFermion>(StaggeredTypeFermBCEnv::reader(xml, path));
}

const std::string name = "SIMPLE_FERM_STATE";
bool registerAll() { return registerKind<CreateFermStateFactory<LatticeStaggeredFermion>, createStag>(name); }
} // namespace StaggeredCreateSimpleFermStateEnv
} // namespace Kestrel
