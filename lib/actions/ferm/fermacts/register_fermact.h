// How an action of four-dimensional Wilson type joins its two factories, in one line:
//   bool registerAll() { return registerFermAct4D<UnprecWilsonFermAct, WilsonFermActParams>(name); }
#pragma once

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "fermact.h"
#include "registration.h"

namespace Kestrel {
// An action from its group: the creator of its states, then its own parameters.
template <class Product, class Action, class Params> Product* createFermAct(XMLReader& xml, const std::string& path)
{
  const Handle<CreateFermState<LatticeFermion>> createState = CreateFermStateEnv::reader(xml, path);
  return new Action(createState, Params(xml, path));
}

// Into the factory of all actions, and into that of its Family.
template <class Family, class Action, class Params> bool registerFermAct(const std::string& name)
{
  return registerKind<FermionActionFactory, createFermAct<FermionAction<LatticeFermion>, Action, Params>>(name) &
         registerKind<Factory<Family>, createFermAct<Family, Action, Params>>(name);
}
template <class Action, class Params> bool registerFermAct4D(const std::string& name)
{
  return registerFermAct<WilsonTypeFermAct<LatticeFermion>, Action, Params>(name);
}
} // namespace Kestrel
