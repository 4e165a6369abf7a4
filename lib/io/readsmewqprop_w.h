// Reads propagators in the Smew format: kappa, then the even sites and the odd ones, transposed in spin and colour.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Reads a propagator from a file in the Smew format. xml then holds an element "smew_prop" with the file's "Kappa". A
// file that ends too soon ends the run.
void readSmewQprop(XMLReader& xml, LatticePropagator& q, const std::string& file);
} // namespace Kestrel
