// How a five-dimensional action joins its two factories, in one line:
//   bool registerAll() { return registerFermAct5D<UnprecDWFermActArray, DWFermActParams>(name); }
#pragma once

#include "fermact5d.h"
#include "register_fermact.h"

namespace Kestrel {
template <class Action, class Params> bool registerFermAct5D(const std::string& name)
{
  return registerFermAct<WilsonTypeFermAct5D<LatticeFermion>, Action, Params>(name);
}
} // namespace Kestrel
