// How an action of four-dimensional Wilson type joins its two factories, in one line:
//   bool registerAll() { return registerFermAct4D<UnprecWilsonFermAct, WilsonFermActParams>(name); }
#pragma once

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "fermact.h"
#include "registration.h"

namespace Kestrel {
// An action from its group: the creator of its states, then its own parameters.
template <class Action, class Params>
WilsonTypeFermAct<LatticeFermion>* createFermAct4D(XMLReader& xml, const std::string& path)
{
  const Handle<CreateFermState<LatticeFermion>> createState = CreateFermStateEnv::reader(xml, path);
  return new Action(createState, Params(xml, path));
}
template <class Action, class Params>
FermionAction<LatticeFermion>* createFermAct(XMLReader& xml, const std::string& path)
{
  return createFermAct4D<Action, Params>(xml, path);
}

template <class Action, class Params> bool registerFermAct4D(const std::string& name)
{
  return registerKind<FermionActionFactory, createFermAct<Action, Params>>(name) &
         registerKind<WilsonTypeFermActFactory, createFermAct4D<Action, Params>>(name);
}
} // namespace Kestrel
