// The creators of fermion states by name, for each type of fermion.
#pragma once

#include "io/xml_group_reader.h"
#include "objectfactory.h"
#include "state.h"

namespace Kestrel {
template <class T> using CreateFermStateFactory = Factory<CreateFermState<T>>;

namespace CreateFermStateEnv {
bool registerAll();

// From the parameters of an action at a path: what its group "FermState" names, or without that group the simple state
// with the boundary condition that stands beside.
Handle<CreateFermState<LatticeFermion>> reader(XMLReader& xml, const std::string& path);

GroupXML_t nullXMLGroup(); // the periodic state
} // namespace CreateFermStateEnv

// The group "FermState" is required, and the boundary conditions are registered apart.
namespace StaggeredCreateFermStateEnv {
bool registerAll();
Handle<CreateFermState<LatticeStaggeredFermion>> reader(XMLReader& xml, const std::string& path);
GroupXML_t nullXMLGroup();
} // namespace StaggeredCreateFermStateEnv
} // namespace Kestrel
