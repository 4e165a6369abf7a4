// A quark and an antiquark joined in colour, with all four spin indices open.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Joins a quark S2 and an antiquark A = (gamma_5 S1 gamma_5)^+ to a meson at rest, with all four spin indices open:
//   block(s0, s1, s2, s3, t) = sum over x of traceColor(A(x; s1, s3) S2(x; s0, s2)).
// Careful: t is the slice of x plus the source's slice t0, not minus t0. Stored files rely on it. Collective.
void mescomp(multiNd<Complex>& block, const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
             const SftMom& phases, int t0);

// Flattens mescomp()'s meson with open spin indices to a list. Time runs fastest.
void convertMescomp(multi1d<Complex>& list, const multiNd<Complex>& block, int j_decay);
} // namespace Kestrel
