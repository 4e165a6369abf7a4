/*
 * Moves staggered fields to the corners of a 2^4 hypercube and converts between a corner's index
 * and its vector of zeros and ones. Both shifts first pass delta through deltaToPropIndex, so a
 * bad delta ends the run before any field is moved. The bits of the index then select the
 * directions to step in. The plain shift takes one step for each set bit, while the covariant one
 * builds the means at small corners first and reuses them for larger ones.
 */
#include "meas/staggered/stag_propShift_s.h"

#include "util/gauge/neighbors.h"

#include <bit>
#include <map>

namespace Kestrel {
namespace {
void requireNdElements(const multi1d<int>& delta)
{
  if (delta.size() != Nd) abortRun("Delta has to have Nd elements as opposed to " + std::to_string(delta.size()));
}

template <class T> void addStep(T& to, double weight, const T& from, const GaugeField& u, int mu, bool sym)
{
  // The backward step multiplies by the adjoint link before it fetches the neighbour, because the
  // link that joins x-mu to x is stored at x-mu.
  if (sym)
    to += 0.5 * weight * (u[mu] * neighbor(from, FORWARD, mu) + neighbor(adj(u[mu]) * from, BACKWARD, mu));
  else
    to += weight * (u[mu] * neighbor(from, FORWARD, mu));
}
} // namespace

void abortUnsupportedShift(Stag_shift_option type) { abortRun("Shift type " + std::to_string(type) + " unsupported."); }

int deltaToPropIndex(const multi1d<int>& delta)
{
  requireNdElements(delta);
  for (int mu = 0; mu < Nd; ++mu)
    if (delta[mu] != 0 && delta[mu] != 1)
      abortRun("Delta must be made up of either zeros or ones. Element " + std::to_string(mu) + " has value " +
               std::to_string(delta[mu]));
  // The entries are already 0 or 1, so the modulo in cornerOf changes nothing: delta (1,0,1,0)
  // gives 1 + 4 = 5.
  return cornerOf(toCoords(delta));
}

void PropIndexTodelta(int src_index, multi1d<int>& delta)
{
  requireNdElements(delta);
  if (src_index < 0 || src_index > 15) abortRun("src_index out of range " + std::to_string(src_index));
  for (int mu = 0; mu < Nd; ++mu) delta[mu] = src_index >> mu & 1;
}

multi1d<int> cornerVector(int index)
{
  multi1d<int> delta(Nd);
  PropIndexTodelta(index, delta);
  return delta;
}

LatticeStaggeredPropagator shiftDeltaProp(const multi1d<int>& delta, const LatticeStaggeredPropagator& src, bool sym)
{
  const int corner = deltaToPropIndex(delta);
  LatticeStaggeredPropagator q = src;
  for (int mu = 0; mu < Nd; ++mu) {
    if (!(corner >> mu & 1)) continue;
    if (sym)
      q = 0.5 * (shift(q, FORWARD, mu) + shift(q, BACKWARD, mu));
    else
      q = shift(q, FORWARD, mu);
  }
  return q;
}

// The mean over the paths to a corner is the mean, over their last step, of the means at the corners before: 32 steps
// for the far corner in place of 96.
template <class T> T shiftDeltaPropCov(const multi1d<int>& delta, const T& src, const GaugeField& u, bool sym)
{
  const unsigned corner = deltaToPropIndex(delta);
  std::map<unsigned, T> at{{0, src}};
  for (unsigned c = 1; c <= corner; ++c) {
    // Skips corners with a step that the target lacks. For corner 5 only 1, 4 and 5 are visited,
    // and 5 is half a step in direction 2 from 1 plus half a step in direction 0 from 4. Clearing
    // a bit makes c smaller, so the rising order guarantees that each predecessor is already in
    // the map.
    if (c & ~corner) continue;
    T& mean = at[c] = zero;
    for (int mu = 0; mu < Nd; ++mu)
      if (c >> mu & 1) addStep(mean, 1.0 / std::popcount(c), at[c ^ 1u << mu], u, mu, sym);
  }
  return std::move(at[corner]);
}

template LatticeStaggeredFermion shiftDeltaPropCov(const multi1d<int>&, const LatticeStaggeredFermion&,
                                                   const GaugeField&, bool);
template LatticeStaggeredPropagator shiftDeltaPropCov(const multi1d<int>&, const LatticeStaggeredPropagator&,
                                                      const GaugeField&, bool);
} // namespace Kestrel
