// A quark and an antiquark joined in colour, with all four spin indices open.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Joins a quark S2 and an antiquark A = (gamma_5 S1 gamma_5)^+ in colour and leaves their four spin indices open:
// block(s0, ..., s3, t) is the sum over slice t - t0 of the lattice, without momentum, of
//   traceColor(A(s1, s3) S2(s0, s2)).
// Careful: this puts the source's slice t0 at t = 2 t0. Stored files rely on it. Collective.
void mescomp(multiNd<Complex>& block, const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
             const SftMom& phases, int t0);

// Copies the result of mescomp() to a flat list, in which the slice runs fastest.
void convertMescomp(multi1d<Complex>& list, const multiNd<Complex>& block, int j_decay);
} // namespace Kestrel
