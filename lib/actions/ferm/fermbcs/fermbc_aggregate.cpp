/*
 * Turns XML into fermion boundary conditions through one factory for each fermion type.
 * registerAll has to run before reader, because createObject finds a creator by the name stored at
 * registration.
 */
#include "actions/ferm/fermbcs/fermbc_aggregate.h"

#include "actions/ferm/fermbcs/periodic_fermbc.h"
#include "actions/ferm/fermbcs/schr_fermbc.h"
#include "actions/ferm/fermbcs/simple_fermbc.h"
#include "actions/ferm/fermbcs/twisted_fermbc.h"
#include "registration.h"

namespace Kestrel {
namespace {
template <class T> Handle<FermBC<T>> readFermBC(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  // These defaults serve the bare list: the simple condition then reads "boundary" from the group
  // itself. A FermionBC group replaces both, and a "boundary" list beside it is not looked at.
  std::string name = SimpleFermBCEnv::name, place = ".";
  if (group.count("FermionBC") > 0) {
    place = "FermionBC";
    read(group, "FermionBC/FermBC", name);
  } else if (group.count("boundary") == 0) {
    // Without this stop the default name would select the simple condition with no list to read.
    abortRun("Error: neither FermionBC group nor boundary found");
  }
  return Handle<FermBC<T>>(FermBCFactory<T>::Instance().createObject(name, group, place));
}
} // namespace

namespace WilsonTypeFermBCEnv {
bool registerAll()
{
  // Static, so that the flag keeps its value between calls and registerOnce can see an earlier
  // registration.
  static bool registered = false;
  return registerOnce(registered, {
                                      WilsonTypeSimpleFermBCEnv::registerAll,
                                      WilsonTypePeriodicFermBCEnv::registerAll,
                                      WilsonTypeTwistedFermBCEnv::registerAll,
                                      SchrTrivialFermBCEnv::registerAll,
                                      SchrNonPertFermBCEnv::registerAll,
                                      SchrCouplingFermBCEnv::registerAll,
                                      SchrChromoMagFermBCEnv::registerAll,
                                      SchrDirichletFermBCEnv::registerAll,
                                  });
}

Handle<FermBC<LatticeFermion>> reader(XMLReader& xml, const std::string& path)
{
  return readFermBC<LatticeFermion>(xml, path);
}
} // namespace WilsonTypeFermBCEnv

namespace StaggeredTypeFermBCEnv {
bool registerAll()
{
  static bool registered = false;
  // The staggered factory is a separate type, so none of the Wilson registrations above reach it.
  return registerOnce(registered, {StaggeredTypeSimpleFermBCEnv::registerAll});
}

Handle<FermBC<LatticeStaggeredFermion>> reader(XMLReader& xml, const std::string& path)
{
  return readFermBC<LatticeStaggeredFermion>(xml, path);
}
} // namespace StaggeredTypeFermBCEnv
} // namespace Kestrel
