/*
 * Chooses by name how links become fermion states, once for Wilson-type and once for staggered
 * fermions. registerAll() enters the kinds into a factory, and reader() takes a name from the XML
 * and has that factory build the creator, so registration has to come before reading. The two
 * namespaces use separate factories and differ in how they treat a missing "FermState" group.
 */
#include "actions/ferm/fermstates/fermstate_aggregate.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermstates/periodic_fermstate.h"
#include "actions/ferm/fermstates/simple_fermstate.h"
#include "actions/ferm/fermstates/stout_fermstate.h"
#include "registration.h"

namespace Kestrel {
namespace CreateFermStateEnv {
// The boundary conditions are in the list because the creators of simple and smeared states read
// one through WilsonTypeFermBCEnv::reader.
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      WilsonTypeFermBCEnv::registerAll,
                                      CreatePeriodicFermStateEnv::registerAll,
                                      CreateSimpleFermStateEnv::registerAll,
                                      CreateStoutFermStateEnv::registerAll,
                                      CreateSLICFermStateEnv::registerAll,
                                  });
}

Handle<CreateFermState<LatticeFermion>> reader(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  // These defaults hold if there is no "FermState" group: the creator is then the simple one, and
  // "." makes it read its boundary condition from the action's own group.
  std::string name = CreateSimpleFermStateEnv::name, place = ".";
  if (group.count("FermState") > 0) {
    place = "FermState";
    read(group, "FermState/Name", name);
  }
  return Handle<CreateFermState<LatticeFermion>>(
      CreateFermStateFactory<LatticeFermion>::Instance().createObject(name, group, place));
}

// The periodic kind fits here because its creator reads no parameters, so the name alone is
// enough.
GroupXML_t nullXMLGroup() { return groupOfKind("FermState", "Name", CreatePeriodicFermStateEnv::name); }
} // namespace CreateFermStateEnv

namespace StaggeredCreateFermStateEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      StaggeredCreatePeriodicFermStateEnv::registerAll,
                                      StaggeredCreateSimpleFermStateEnv::registerAll,
                                  });
}

Handle<CreateFermState<LatticeStaggeredFermion>> reader(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  // Unlike the Wilson-type reader, this one has no default kind to fall back on.
  if (group.count("FermState") == 0) abortRun("Error: FermState group not found");
  std::string name;
  read(group, "FermState/Name", name);
  return Handle<CreateFermState<LatticeStaggeredFermion>>(
      CreateFermStateFactory<LatticeStaggeredFermion>::Instance().createObject(name, group, "FermState"));
}

GroupXML_t nullXMLGroup() { return groupOfKind("FermState", "Name", StaggeredCreatePeriodicFermStateEnv::name); }
} // namespace StaggeredCreateFermStateEnv
} // namespace Kestrel
