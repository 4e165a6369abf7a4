// The element "AuxFermAct" of an action that is built on another. That of an overlap action is its kernel.
#pragma once

#include "fermact.h"

namespace Kestrel {
// Returns the element "AuxFermAct" in an action's group as text. Throws std::string unless there is exactly one.
std::string readAuxFermAct(XMLReader& group);

// Returns, and prints, the kind of action that the element "AuxFermAct" describes. xml is the element's own document.
std::string announceAuxFermAct(XMLReader& xml);
// Makes the action of this kind that the element "AuxFermAct" in xml describes. An even-odd one ends the run, since
// overlapName, the action that asks for it, cannot use it.
Handle<UnprecWilsonTypeFermAct<LatticeFermion>> createAuxFermAct(XMLReader& xml, const std::string& kind,
                                                                 const std::string& overlapName);

// Returns the signs of a kernel's eigenvalues: 1, -1 or 0.
std::vector<double> lowModeSigns(const multi1d<Real>& eigenvalues);
} // namespace Kestrel
