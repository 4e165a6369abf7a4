// The element "AuxFermAct" of an action that is built on another. That of an overlap action is its kernel.
#pragma once

#include "fermact.h"

namespace Kestrel {
// The whole element as text, from the outer action's group. Throws std::string unless there is exactly one.
std::string readAuxFermAct(XMLReader& group);

// From the document of that text: its kind, which is printed, and the action. An even-odd one ends the run.
std::string announceAuxFermAct(XMLReader& xml);
Handle<UnprecWilsonTypeFermAct<LatticeFermion>> createAuxFermAct(XMLReader& xml, const std::string& kind,
                                                                 const std::string& overlapName);

// The exact sign function on eigenvalues of the kernel: 1, -1 or 0.
std::vector<double> lowModeSigns(const multi1d<Real>& eigenvalues);
} // namespace Kestrel
