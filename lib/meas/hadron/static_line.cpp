/*
 * Follows one spatial position through all slices of direction 3, multiplies the links along it
 * into a propagator, and projects values given on that line to a correlator counted from the
 * source.
 */
#include "meas/hadron/static_line.h"

#include "meas/hadron/hadron_correlators.h"

namespace Kestrel {
StaticLine::StaticLine(const multi1d<int>& src_coord, int slices)
{
  const multi1d<int>& L = Layout::lattSize();
  bool inside = src_coord.size() == Nd;
  std::string text;
  for (int mu = 0; mu < src_coord.size(); ++mu) {
    // With a wrong number of coordinates, inside is false from the start and L is not indexed,
    // while the loop still collects the text for the message.
    inside = inside && src_coord[mu] >= 0 && src_coord[mu] < L[mu];
    text.append(" ").append(std::to_string(src_coord[mu]));
  }
  if (!inside) abortRun("static quark: the source" + text + " is no site of the lattice");
  if (slices != L[direction])
    abortRun("static quark: it moves along direction 3 of extent " + std::to_string(L[direction]) +
             ", but the decay direction has " + std::to_string(slices) + " slices");

  Coords x = toCoords(src_coord);
  t0 = x[direction];
  for (x[direction] = 0; x[direction] < slices; ++x[direction]) sites.push_back(Layout::localIndex(x));
}

multi1d<ColorMatrix> StaticLine::quark(const multi1d<LatticeColorMatrix>& u) const
{
  const multi1d<ColorMatrix> U = valuesOf(u[direction]);
  multi1d<ColorMatrix> Q(length());
  Q = zero;
  Q[t0] = 1;
  // Later links multiply from the left: Q[t0 + 2] = adj(U[t0 + 1]) * adj(U[t0]). The line does not
  // wrap around the lattice, so slices before t0 keep their zero.
  for (int t = t0 + 1; t < length(); ++t) Q[t] = adj(U[t - 1]) * Q[t - 1];
  return Q;
}

multi1d<Complex> StaticLine::project(const SftMom& phases, const multi1d<Complex>& values) const
{
  const Correlator corr = fromSource(phases.sft(field(values)), t0);
  multi1d<Complex> first(length());
  std::copy_n(corr.begin(), length(), first.begin());
  return first;
}
} // namespace Kestrel
