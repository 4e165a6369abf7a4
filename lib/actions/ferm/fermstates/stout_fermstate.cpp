/*
 * Enters the two kinds of stout-smeared states, STOUT_FERM_STATE and SLIC_FERM_STATE, into the
 * factory for Wilson-type fermions. Both go through one template and differ only in the creator
 * class, and so in the state that it makes.
 */
#include "actions/ferm/fermstates/stout_fermstate.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "registration.h"

namespace Kestrel {
namespace {
// The boundary condition and the smearing parameters are both read at the same path, so they stand
// side by side in one group.
template <class Creator> CreateFermState<LatticeFermion>* create(XMLReader& xml, const std::string& path)
{
  const Handle<FermBC<LatticeFermion>> fermBC = WilsonTypeFermBCEnv::reader(xml, path);
  return new Creator(fermBC, StoutFermStateParams(xml, path));
}
} // namespace

const std::string CreateStoutFermStateEnv::name = "STOUT_FERM_STATE";
CreateFermState<LatticeFermion>* CreateStoutFermStateEnv::createFerm(XMLReader& xml, const std::string& path)
{
  return create<CreateStoutFermState<LatticeFermion>>(xml, path);
}
bool CreateStoutFermStateEnv::registerAll()
{
  return registerKind<CreateFermStateFactory<LatticeFermion>, createFerm>(name);
}

const std::string CreateSLICFermStateEnv::name = "SLIC_FERM_STATE";
CreateFermState<LatticeFermion>* CreateSLICFermStateEnv::createFerm(XMLReader& xml, const std::string& path)
{
  return create<CreateSLICFermState<LatticeFermion>>(xml, path);
}
bool CreateSLICFermStateEnv::registerAll()
{
  return registerKind<CreateFermStateFactory<LatticeFermion>, createFerm>(name);
}
} // namespace Kestrel
