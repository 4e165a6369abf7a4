// The change of spin basis from the chiral one of DeGrand and Rossi, in which all fields are kept, to the Dirac basis.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// The spin matrix U that brings a propagator S to the Dirac basis of the gamma matrices: U^+ S U.
SpinMatrix DiracToDRMat();
} // namespace Kestrel
