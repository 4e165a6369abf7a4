// Reads propagators in the Smew format: kappa, then the even sites and the odd ones, transposed in spin and colour.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Reads a propagator, and opens xml on an element "smew_prop" that holds its "Kappa". A file that ends too soon ends
// the run.
void readSmewQprop(XMLReader& xml, LatticePropagator& q, const std::string& file);
} // namespace Kestrel
