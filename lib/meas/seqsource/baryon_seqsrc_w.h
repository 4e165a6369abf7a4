// What the sequential sources of all baryons share: the momentum, the sink's slice and the sign of the boundary.
#pragma once

#include "meas/seqsource/hadron_seqsource.h"

namespace Kestrel {
class BaryonSeqSourceBase : public HadronSeqSource<LatticePropagator>
{
public:
  // Makes the sequential source from P, the baryon with one quark line cut open: gamma_5 P^+ gamma_5 on the sink's
  // slice, with the momentum's phases() and the boundary's sign timeOrder(), and zero elsewhere. P is read on that
  // slice alone.
  LatticePropagator projectBaryon(const LatticePropagator& P, const ForwardHeaders& forward_headers);

  // -1 if the baryon crosses an antiperiodic boundary on its way forward to the sink, else 1.
  Complex timeOrder() const;

  // Takes the boundary condition from the forward propagators. The run ends if they differ in it.
  void setBC(const ForwardHeaders& forward_headers);
  multi1d<int>& getBC() { return bc; }
  const multi1d<int>& getBC() const { return bc; }

protected:
  using HadronSeqSource::HadronSeqSource;

private:
  multi1d<int> bc;
};
} // namespace Kestrel
