// Baryons of two quark kinds: the sixteen correlators of the hadron spectrum.
#pragma once

#include "meas/hadron/hadron_correlators.h"

namespace Kestrel {
// Computes the baryon correlators in docs/spectroscopy.md, for s = quark_prop_1: barprop[baryon][momentum][slice].
// Collective.
void barhqlq(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2, const SftMom& phases,
             multi1d<Correlator>& barprop);

// Writes the correlators of sixteen baryons as "barprop", from slice t0 on. bc_spec is the quarks' boundary condition
// in the decay direction: where it is negative, slices before t0 change their sign. time_rev averages each correlator
// with that of the time-reversed baryon, if bc_spec is 1 or -1. Collective.
void barhqlq(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2, const SftMom& phases, int t0,
             int bc_spec, bool time_rev, XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
