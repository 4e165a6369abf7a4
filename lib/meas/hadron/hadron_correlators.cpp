#include "meas/hadron/hadron_correlators.h"

namespace Kestrel {
Correlator fromSource(const Correlator& slices, int t0)
{
  const int Lt = slices.rowLength();
  Correlator corr(slices.rowCount(), Lt);
  for (int k = 0; k < slices.rowCount(); ++k)
    for (int t = 0; t < Lt; ++t) corr[k][(t - t0 + Lt) % Lt] = slices[k][t];
  return corr;
}

void writeCorrelators(XMLWriter& xml, const std::string& group, const std::string& kind, const std::string& name,
                      const SftMom& phases, const multi1d<Correlator>& correlators)
{
  xml.holdFlush();
  push(xml, group);
  for (int n = 0; n < correlators.size(); ++n) {
    push(xml, "elem");
    write(xml, kind, n);
    push(xml, "momenta");
    for (int k = 0; k < phases.numMomenta(); ++k) {
      push(xml, "elem");
      write(xml, "sink_mom_num", k);
      write(xml, "sink_mom", phases.momentum(k));
      write(xml, name, correlators[n][k]);
      pop(xml);
    }
    pop(xml);
    pop(xml);
  }
  pop(xml);
  xml.releaseFlush();
}
} // namespace Kestrel
