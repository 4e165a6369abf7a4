/*
 * Turns a baryon with one open quark line into a sequential source. projectBaryon reads the source
 * position and the boundary from the forward headers first, because timeOrder depends on both.
 */
#include "meas/seqsource/baryon_seqsrc_w.h"

#include "io/decay_axis.h"
#include "io/fermact_queries.h"

namespace Kestrel {
LatticePropagator BaryonSeqSourceBase::projectBaryon(const LatticePropagator& P, const ForwardHeaders& forward_headers)
{
  setTSrce(forward_headers);
  setBC(forward_headers);
  const LatticeComplex weight = timeOrder() * phases();
  return project(weight * (Gamma(15) * adj(P) * Gamma(15)));
}

// With an antiperiodic decay direction, a source at slice 12 and a sink at slice 4 give -1; a
// source at 4 and a sink at 12 give 1.
Complex BaryonSeqSourceBase::timeOrder() const
{
  const int j_decay = getDecayDir();
  return entryAlong(getBC(), j_decay) < 0 && getTSrce()[j_decay] > getTSink() ? -1.0 : 1.0;
}

void BaryonSeqSourceBase::setBC(const ForwardHeaders& forward_headers)
{
  const auto boundary = [](const ForwardProp_t& header) { return getFermActBoundary(header.forward_prop.fermact); };
  getBC() = commonToAll(forward_headers, boundary, "barSeqSourceGetBC: the bc in the forward props are not all equal");
}
} // namespace Kestrel
