// How gauge fields become fermion states, the links as an action's fermions see them: the kinds that an input can name.
#pragma once

#include "io/xml_group_reader.h"
#include "objectfactory.h"
#include "state.h"

namespace Kestrel {
template <class T> using CreateFermStateFactory = Factory<CreateFermState<T>>;

namespace CreateFermStateEnv {
bool registerAll();

// Makes the object that turns gauge fields into fermion states: links with the boundary condition and smearing that the
// group "FermState" in an action's parameters describes. Without that group, the parameters themselves describe the
// boundary condition, and the links are not smeared.
Handle<CreateFermState<LatticeFermion>> reader(XMLReader& xml, const std::string& path);

GroupXML_t nullXMLGroup(); // the group that names the periodic state
} // namespace CreateFermStateEnv

// Makes the objects that turn gauge fields into staggered fermion states: links with the boundary condition that the
// group "FermState" in an action's parameters describes. That group has to be there. Boundary conditions are registered
// by StaggeredTypeFermBCEnv.
namespace StaggeredCreateFermStateEnv {
bool registerAll();
Handle<CreateFermState<LatticeStaggeredFermion>> reader(XMLReader& xml, const std::string& path);
GroupXML_t nullXMLGroup();
} // namespace StaggeredCreateFermStateEnv
} // namespace Kestrel
