#include "actions/ferm/fermstates/fermstate_aggregate.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermstates/periodic_fermstate.h"
#include "actions/ferm/fermstates/simple_fermstate.h"
#include "registration.h"

namespace Kestrel {
namespace {
// Of the kind that the element "Name" in the group at a path says.
template <class T> Handle<CreateFermState<T>> create(XMLReader& xml, const std::string& path)
{
  std::string name;
  read(xml, path + "/Name", name);
  return Handle<CreateFermState<T>>(CreateFermStateFactory<T>::Instance().createObject(name, xml, path));
}
} // namespace

namespace CreateFermStateEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      WilsonTypeFermBCEnv::registerAll,
                                      CreatePeriodicFermStateEnv::registerAll,
                                      CreateSimpleFermStateEnv::registerAll,
                                  });
}

Handle<CreateFermState<LatticeFermion>> reader(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  if (group.count("FermState") > 0) return create<LatticeFermion>(group, "FermState");
  return Handle<CreateFermState<LatticeFermion>>(
      CreateFermStateFactory<LatticeFermion>::Instance().createObject(CreateSimpleFermStateEnv::name, group, "."));
}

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
  if (group.count("FermState") == 0) {
    WrenIO::cerr << "Error: FermState group not found" << std::endl;
    Wren_abort(1);
  }
  return create<LatticeStaggeredFermion>(group, "FermState");
}

GroupXML_t nullXMLGroup() { return groupOfKind("FermState", "Name", StaggeredCreatePeriodicFermStateEnv::name); }
} // namespace StaggeredCreateFermStateEnv
} // namespace Kestrel
