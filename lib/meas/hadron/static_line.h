// The sites that a static quark visits: those of one place in space, along direction 3. Its correlators vanish
// everywhere else, so they are contracted on these few sites only, by every node alike.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
class StaticLine
{
public:
  static constexpr int direction = 3;

  // Finds the sites that a static quark from src_coord visits, one on each slice. The run ends unless src_coord is a
  // site of the lattice and `slices` is the extent of direction 3.
  StaticLine(const multi1d<int>& src_coord, int slices);

  int length() const { return static_cast<int>(sites.size()); }
  int sourceSlice() const { return t0; }

  // The field's values on the static quark's line: one for each slice, on every node. Collective.
  template <class T> multi1d<OScalar<T>> valuesOf(const OLattice<T>& field) const
  {
    multi1d<OScalar<T>> values(length());
    values = zero;
    for (int t = 0; t < length(); ++t)
      if (sites[t] >= 0) values[t].elem() = field.elem(sites[t]);
    Internal::globalSum(&values[0].elem(), length());
    return values;
  }

  // A field that has the given values on the static quark's line, one for each slice, and is zero elsewhere.
  template <class T> OLattice<T> field(const multi1d<OScalar<T>>& values) const
  {
    OLattice<T> f = zero;
    for (int t = 0; t < length(); ++t)
      if (sites[t] >= 0) f.elem(sites[t]) = values[t].elem();
    return f;
  }

  // The static quark's propagator on each slice: 1 at the source, after it the product of the adjoint links since the
  // source, and 0 before it. Collective.
  multi1d<ColorMatrix> quark(const multi1d<LatticeColorMatrix>& u) const;

  // Returns the correlator of a hadron with a static quark, at the first momentum of phases and from the source's slice
  // on. corr(t) gives the hadron's contraction on slice t, counted from the lattice's first slice. Collective.
  template <class F> multi1d<Complex> correlator(const SftMom& phases, F corr) const
  {
    multi1d<Complex> values(length());
    for (int t = 0; t < length(); ++t) values[t] = corr(t);
    return project(phases, values);
  }

private:
  multi1d<Complex> project(const SftMom& phases, const multi1d<Complex>& values) const;

  std::vector<int> sites; // by slice; -1 on other nodes
  int t0;
};
} // namespace Kestrel
