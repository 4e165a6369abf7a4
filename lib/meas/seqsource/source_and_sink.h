// Checks of what inputs and records say about source and sink of a three-point function: numbers that index fields and
// tables. Each function returns the value that it has checked, and throws std::string for one that means nothing.
#pragma once

#include "io/qprop_io.h"

namespace Kestrel {
multi1d<int> checkedTSrce(const PropSourceConst_t& source);       // the source's site, on the lattice
const multi1d<int>& checkedSinkMom(const multi1d<int>& sink_mom); // three components, each at most 2^30 in size
int checkedSlice(const std::string& name, int t, int j_decay);    // t itself, from 0 to Lt - 1
int checkedGammaInsertion(int gamma_insertion);                   // from 0 to 15

// The value of a formula at one site of the lattice, on all processes. Collective.
template <LatticeOperand F> OScalar<SiteOf<F>> valueAtSite(const F& f, const multi1d<int>& x)
{
  OScalar<SiteOf<F>> value = zero;
  const int node = Layout::nodeNumber(x);
  if (node == Layout::nodeNumber()) value.elem() = valueAt(CreateLeaf<F>::make(f), Layout::linearSiteIndex(x));
  Wren::Internal::sendToPrimaryNode(value, node);
  Wren::Internal::broadcast(value);
  return value;
}
} // namespace Kestrel
