// What inputs and records say about the two ends of a three-point function. These values index fields and tables, so
// everyone takes them through these functions, which throw std::string at one that means nothing.
#pragma once

#include "io/qprop_io.h"

namespace Kestrel {
multi1d<int> checkedTSrce(const PropSourceConst_t& source);       // its site, which is on the lattice
const multi1d<int>& checkedSinkMom(const multi1d<int>& sink_mom); // with three components
int checkedSlice(const std::string& name, int t, int j_decay);    // from 0 to Lt - 1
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
