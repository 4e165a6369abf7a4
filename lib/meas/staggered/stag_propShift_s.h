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

// Turns a corner of the hypercube, given as a vector delta of zeros and ones, into its index from 0 to 15, whose bit mu
// is delta[mu]. Any other delta ends the run.
int deltaToPropIndex(const multi1d<int>& delta);
// Turns the index of a hypercube's corner, from 0 to 15, into the vector delta of zeros and ones that leads to it. Any
// other index ends the run.
void PropIndexTodelta(int src_index, multi1d<int>& delta);
multi1d<int> cornerVector(int index);

inline int cornerOf(const Coords& x) { return x[0] % 2 + x[1] % 2 * 2 + x[2] % 2 * 4 + x[3] % 2 * 8; }

// Shifts src to the corner delta of a hypercube: returns src(x + delta). With sym every step is the mean of the step
// forward and the step back.
LatticeStaggeredPropagator shiftDeltaProp(const multi1d<int>& delta, const LatticeStaggeredPropagator& src,
                                          bool sym = false);

// Shifts src to the corner delta of a hypercube along the links, in the mean over all orders of the steps. With sym
// every step is the mean of the step forward and the step back. T is a staggered fermion or propagator.
template <class T> T shiftDeltaPropCov(const multi1d<int>& delta, const T& src, const GaugeField& u, bool sym);
} // namespace Kestrel
