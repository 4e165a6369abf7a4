// Three quarks joined in colour, with all six spins open.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// block(s0, ..., s5, t) is the sum over slice t of the lattice of
//   colorContract(S1(s5, s2), S2(s4, s1), S3(s3, s0)),
// without momentum. Where bc is negative, the slices before t0 change their sign. Collective.
void barcomp(multiNd<Complex>& block, const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
             const LatticePropagator& quark_prop_3, const SftMom& phases, int t0, int bc);

// As one list, with the last index running fastest.
void convertBarcomp(multi1d<Complex>& list, const multiNd<Complex>& block, int j_decay);
} // namespace Kestrel
