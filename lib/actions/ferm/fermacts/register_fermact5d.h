// How a five-dimensional action joins its two factories, in one line:
//   bool registerAll() { return registerFermAct5D<UnprecDWFermActArray, DWFermActParams>(name); }
#pragma once

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "fermact5d.h"
#include "registration.h"

namespace Kestrel {
// An action from its group: the creator of its states, then its own parameters.
template <class Product, class Action, class Params> Product* createFermAct5D(XMLReader& xml, const std::string& path)
{
  const Handle<CreateFermState<LatticeFermion>> createState = CreateFermStateEnv::reader(xml, path);
  return new Action(createState, Params(xml, path));
}

template <class Action, class Params> bool registerFermAct5D(const std::string& name)
{
  using T = LatticeFermion;
  return registerKind<FermionActionFactory, createFermAct5D<FermionAction<T>, Action, Params>>(name) &
         registerKind<WilsonTypeFermAct5DFactory, createFermAct5D<WilsonTypeFermAct5D<T>, Action, Params>>(name);
}
} // namespace Kestrel
