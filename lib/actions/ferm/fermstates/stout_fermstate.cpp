#include "actions/ferm/fermstates/stout_fermstate.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "registration.h"

namespace Kestrel {
namespace {
template <class Creator> CreateFermState<LatticeFermion>* createFerm(XMLReader& xml, const std::string& path)
{
  const Handle<FermBC<LatticeFermion>> fermBC = WilsonTypeFermBCEnv::reader(xml, path);
  return new Creator(fermBC, StoutFermStateParams(xml, path));
}
} // namespace

const std::string CreateStoutFermStateEnv::name = "STOUT_FERM_STATE";
bool CreateStoutFermStateEnv::registerAll()
{
  return registerKind<CreateFermStateFactory<LatticeFermion>, createFerm<CreateStoutFermState<LatticeFermion>>>(name);
}

const std::string CreateSLICFermStateEnv::name = "SLIC_FERM_STATE";
bool CreateSLICFermStateEnv::registerAll()
{
  return registerKind<CreateFermStateFactory<LatticeFermion>, createFerm<CreateSLICFermState<LatticeFermion>>>(name);
}
} // namespace Kestrel
