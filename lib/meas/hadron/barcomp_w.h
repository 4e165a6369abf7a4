// Three quarks joined in colour, with all six spin indices open.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Joins three quarks S1, S2 and S3 in colour and leaves their six spin indices open: block(s0, ..., s5, t) is the sum
// over slice t of the lattice, without momentum, of
//   colorContract(S1(s5, s2), S2(s4, s1), S3(s3, s0)).
// Where bc is negative, the slices before t0 change their sign. Collective.
void barcomp(multiNd<Complex>& block, const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
             const LatticePropagator& quark_prop_3, const SftMom& phases, int t0, int bc);

// Copies the result of barcomp() to a flat list, in which the slice runs fastest.
void convertBarcomp(multi1d<Complex>& list, const multiNd<Complex>& block, int j_decay);
} // namespace Kestrel
