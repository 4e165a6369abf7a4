// What the sequential sources of all baryons end with.
#pragma once

#include "meas/seqsource/hadron_seqsource.h"

namespace Kestrel {
class BaryonSeqSourceBase : public HadronSeqSource<LatticePropagator>
{
public:
  // timeOrder() phases() gamma_5 P^+ gamma_5 on the sink's slice, where alone the open quark line P has to be set.
  LatticePropagator projectBaryon(const LatticePropagator& P, const ForwardHeaders& forward_headers);

  // -1 if the baryon crosses an antiperiodic boundary on its way forward to the sink, else 1.
  Complex timeOrder() const;

  // The boundary condition of all forward propagators. If they differ the run ends.
  void setBC(const ForwardHeaders& forward_headers);
  multi1d<int>& getBC() { return bc; }
  const multi1d<int>& getBC() const { return bc; }

protected:
  using HadronSeqSource::HadronSeqSource;

private:
  multi1d<int> bc;
};
} // namespace Kestrel
