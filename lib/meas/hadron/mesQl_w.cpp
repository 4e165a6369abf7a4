/*
 * Computes the correlator of one static-light meson by multiplying, slice by slice, the static
 * line's colour matrix with the light propagator's value on the same line.
 */
#include "meas/hadron/mesQl_w.h"

#include "meas/hadron/barspinmat_w.h"
#include "meas/hadron/static_line.h"

namespace Kestrel {
void Qlbar(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop, const multi1d<int>& src_coord,
           const SftMom& phases, XMLWriter& xml, const std::string& xml_group)
{
  const StaticLine line(src_coord, phases.numSlices());
  const multi1d<ColorMatrix> Q = line.quark(u);
  const multi1d<Propagator> S = line.valuesOf(quark_prop);
  const SpinMatrix P = BaryonSpinMats::NR();

  push(xml, xml_group);
  // The trace closes spin and colour at once; P acts on spin only, so its place beside Q[t] is
  // free.
  write(xml, "HeavyLight", line.correlator(phases, [&](int t) -> Complex { return trace(adj(S[t]) * (Q[t] * P)); }));
  pop(xml);
}
} // namespace Kestrel
