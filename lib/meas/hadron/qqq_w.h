// Baryon blocks: three quarks joined at the sink, with their spins and colours at the source left open.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// A baryon block: three quarks joined at the sink, the first two with their spins summed over. Its entries
// [sigma][s3][c3][s2][c2][s1][c1] are numbered by the third quark's spin sigma at the sink, then by the spin s and the
// colour c of each quark at the source.
struct ThreeQuarks
{
  int count = Ns * (Ns * Nc) * (Ns * Nc) * (Ns * Nc);
  multi1d<Complex> entries = multi1d<Complex>(count);
};

// Computes baryon blocks: qqq[momentum][t] becomes the sum over slice t0 + t, with the phases of the momentum, of
//   epsilon_abc (C gamma_5 q1)_a . q2_b q3_c.
// a, b and c are colours at the sink, and the dot sums over the spin there. If bc_spec, the boundary condition in time,
// is negative, slices before t0 change their sign. The caller gives qqq its size. Collective.
void compute_qqq(multi2d<ThreeQuarks>& qqq, const LatticePropagator& q1, const LatticePropagator& q2,
                 const LatticePropagator& q3, const SftMom& phases, int t0, int bc_spec);

// Writes baryon blocks (three quarks joined at the sink, open at the source) to a file, one record a momentum.
void write_qqq(WrenFileWriter& file, const multi2d<ThreeQuarks>& qqq, const SftMom& phases, const std::string& type,
               const std::string& sink);
} // namespace Kestrel
