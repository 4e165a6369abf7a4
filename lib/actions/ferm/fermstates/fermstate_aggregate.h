// The creators of fermion states by name, for each type of fermion.
#pragma once

#include "io/xml_group_reader.h"
#include "objectfactory.h"
#include "state.h"

namespace Kestrel {
template <class T> using CreateFermStateFactory = Factory<CreateFermState<T>>;

namespace CreateFermStateEnv {
bool registerAll();

// Makes the creator of fermion states that the group "FermState" in an action's parameters names. Without that group,
// states are the links with the boundary condition that the parameters hold.
Handle<CreateFermState<LatticeFermion>> reader(XMLReader& xml, const std::string& path);

GroupXML_t nullXMLGroup(); // the group that names the periodic state
} // namespace CreateFermStateEnv

// Makes the creators of staggered fermion states. The group "FermState" in an action's parameters has to name one.
// Their boundary conditions are registered by StaggeredTypeFermBCEnv.
namespace StaggeredCreateFermStateEnv {
bool registerAll();
Handle<CreateFermState<LatticeStaggeredFermion>> reader(XMLReader& xml, const std::string& path);
GroupXML_t nullXMLGroup();
} // namespace StaggeredCreateFermStateEnv
} // namespace Kestrel
