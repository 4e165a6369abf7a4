// Between the Dirac basis of the gamma matrices and the chiral one of DeGrand and Rossi, in which all fields are kept.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// U such that U^+ S U is the propagator S in the Dirac basis.
SpinMatrix DiracToDRMat();
} // namespace Kestrel
