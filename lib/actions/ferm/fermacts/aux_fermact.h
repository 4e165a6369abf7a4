// The element "AuxFermAct" of an action that is built on another. That of an overlap action is its kernel.
#pragma once

#include "fermact.h"

namespace Kestrel {
// Returns the XML element "AuxFermAct" of an action's parameters as text. Throws std::string unless it is there once.
std::string readAuxFermAct(XMLReader& group);

// Prints and returns the name of the action in xml, whose root is the element "AuxFermAct".
std::string announceAuxFermAct(XMLReader& xml);
// Makes the action that supplies the kernel of an overlap action. xml has the root "AuxFermAct", and kind is the
// action's name. An even-odd action ends the run, with a message that names the overlap action, overlapName.
Handle<UnprecWilsonTypeFermAct<LatticeFermion>> createAuxFermAct(XMLReader& xml, const std::string& kind,
                                                                 const std::string& overlapName);

// Returns the signs of a kernel's eigenvalues: 1, -1 or 0.
std::vector<double> lowModeSigns(const multi1d<Real>& eigenvalues);
} // namespace Kestrel
