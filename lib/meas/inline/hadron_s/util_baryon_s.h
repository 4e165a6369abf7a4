// Writes the nucleons of the staggered spectrum. Their times are counted from 0, not from t_source, which is only
// noted.
#pragma once

#include "meas/inline/hadron_s/util_compute_quark_prop_s.h"

namespace Kestrel {
// Writes what tag, an "F" or "L" in names like "srcFLL_sinkLLL_nucleon", stands for: a type of source.
void write_smearing_info(const std::string& tag, stag_src_enum type, XMLWriter& xml_out, int fuzz_width);

// Writes the correlator of the nucleon of three staggered quarks, under the name tag.
void ks_compute_baryon(const std::string& tag, const LatticeStaggeredPropagator& q1,
                       const LatticeStaggeredPropagator& q2, const LatticeStaggeredPropagator& q3, XMLWriter& xml_out,
                       int j_decay, int t_length);
void ks_compute_baryon(const std::string& tag, const LatticeStaggeredPropagator& q, XMLWriter& xml_out, int j_decay,
                       int t_length);

// Writes the group "baryon_correlators" with the nucleon of the local propagator P.
void compute_local_baryon_s(XMLWriter& xml_out, int t_source, int j_decay, int t_length,
                            const LatticeStaggeredPropagator& P);

// Writes "baryon_correlators", the nucleons of local and fuzzed quarks. The propagator P0 is local, P1 is fuzzed at the
// sink, P2 at the source, and P3 at both.
void compute_vary_baryon_s(XMLWriter& xml_out, int t_source, int fuzz_width, int j_decay, int t_length,
                           const LatticeStaggeredPropagator& P0, const LatticeStaggeredPropagator& P1,
                           const LatticeStaggeredPropagator& P2, const LatticeStaggeredPropagator& P3);
} // namespace Kestrel
