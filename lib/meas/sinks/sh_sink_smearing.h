// The shell sink: the quark is smeared, and may be displaced.
#pragma once

#include "meas/ends/end_params.h"
#include "meas/ends/end_smearing.h"

namespace Kestrel::ShellQuarkSinkSmearingEnv {
extern const std::string name;
bool registerAll();

struct Params : ShellParams
{
  bool quark_smear_firstP = true; // a fermion is smeared first whatever this says

  Params() = default;
  Params(XMLReader& xml, const std::string& path);
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

QuarkEnd endOf(const Params& param, bool fermion);
template <class T> using SinkSmear = EndSmearing<T, Params, endOf>;

KESTREL_CREATOR(createProp, QuarkSourceSink, SinkSmear, LatticePropagator, const GaugeField&);
KESTREL_CREATOR(createStagProp, QuarkSourceSink, SinkSmear, LatticeStaggeredPropagator, const GaugeField&);
KESTREL_CREATOR(createFerm, QuarkSourceSink, SinkSmear, LatticeFermion, const GaugeField&);
} // namespace Kestrel::ShellQuarkSinkSmearingEnv
