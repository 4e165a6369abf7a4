// The boundary conditions of fermion fields by name, for each type of fermion.
//
// A reader takes the condition from the group "FermionBC" at a path, and without that group from a list "boundary",
// which means the simple condition. Without either the run ends.
#pragma once

#include "boundcond.h"
#include "handle.h"
#include "objectfactory.h"

namespace Kestrel {
template <class T> using FermBCFactory = Factory<FermBC<T>>;

namespace WilsonTypeFermBCEnv {
bool registerAll();
Handle<FermBC<LatticeFermion>> reader(XMLReader& xml, const std::string& path);
} // namespace WilsonTypeFermBCEnv

namespace StaggeredTypeFermBCEnv {
bool registerAll();
Handle<FermBC<LatticeStaggeredFermion>> reader(XMLReader& xml, const std::string& path);
} // namespace StaggeredTypeFermBCEnv
} // namespace Kestrel
