/*
 * Reorders correlators to start at the source and writes them as nested XML groups, hadron by
 * hadron and momentum by momentum, where each push() needs its pop() in reverse order.
 */
#include "meas/hadron/hadron_correlators.h"

namespace Kestrel {
Correlator fromSource(const Correlator& slices, int t0)
{
  const int Lt = slices.rowLength();
  Correlator corr(slices.rowCount(), Lt);
  // With Lt = 8 and t0 = 6, slice 6 becomes entry 0 and slice 5 entry 7. The result is a new
  // table, so a caller may assign it to its own argument.
  for (int k = 0; k < slices.rowCount(); ++k)
    for (int t = 0; t < Lt; ++t) corr[k][(t - t0 + Lt) % Lt] = slices[k][t];
  return corr;
}

void writeMomenta(XMLWriter& xml, const std::string& name, const SftMom& phases, const Correlator& correlator)
{
  push(xml, "momenta");
  for (int k = 0; k < phases.numMomenta(); ++k) {
    push(xml, "elem");
    write(xml, "sink_mom_num", k);
    write(xml, "sink_mom", phases.momentum(k));
    write(xml, name, correlator[k]);
    pop(xml);
  }
  pop(xml);
}

void writeCorrelators(XMLWriter& xml, const std::string& group, const std::string& kind, const std::string& name,
                      const SftMom& phases, const multi1d<Correlator>& correlators)
{
  // Paired with releaseFlush() at the end; an early return between them would leave the hold in
  // place.
  xml.holdFlush();
  push(xml, group);
  for (int n = 0; n < correlators.size(); ++n) {
    push(xml, "elem");
    write(xml, kind, n);
    writeMomenta(xml, name, phases, correlators[n]);
    pop(xml);
  }
  pop(xml);
  xml.releaseFlush();
}

void describeBlock(XMLWriter& xml, const std::string& root, const multi1d<int>& mom, const std::string& type,
                   const std::string& sink)
{
  push(xml, root);
  write(xml, "mom", mom);
  write(xml, "type", type);
  write(xml, "sink", sink);
  pop(xml);
}
} // namespace Kestrel
