// The corners of a hypercube of 2^4 sites, and staggered fields moved to them.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum Stag_shift_option : int { NON_GAUGE_INVAR = 0, GAUGE_INVAR = 1, SYM_NON_GAUGE_INVAR = 2, SYM_GAUGE_INVAR = 3 };

inline Stag_shift_option shiftOption(bool gauge_shift, bool sym_shift)
{
  return Stag_shift_option(gauge_shift + 2 * sym_shift);
}
[[noreturn]] void abortUnsupportedShift(Stag_shift_option type);

// A corner is a vector delta of zeros and ones, or the index from 0 to 15 whose bit mu is delta[mu]. Anything else ends
// the run.
int deltaToPropIndex(const multi1d<int>& delta);
void PropIndexTodelta(int src_index, multi1d<int>& delta);
multi1d<int> cornerVector(int index);

inline int cornerOf(const Coords& x) { return x[0] % 2 + x[1] % 2 * 2 + x[2] % 2 * 4 + x[3] % 2 * 8; }

// src(x + delta); with sym every step is the mean of the step forward and the step back.
LatticeStaggeredPropagator shiftDeltaProp(const multi1d<int>& delta, const LatticeStaggeredPropagator& src,
                                          bool sym = false);

// The same along the links, averaged over all orders of the steps. For staggered fermions and propagators.
template <class T> T shiftDeltaPropCov(const multi1d<int>& delta, const T& src, const GaugeField& u, bool sym);
} // namespace Kestrel
