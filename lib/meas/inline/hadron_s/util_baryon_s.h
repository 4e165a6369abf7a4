// The nucleons of the staggered spectrum in its output. Their time is not counted from t_source, which is only written.
#pragma once

#include "meas/inline/hadron_s/util_compute_quark_prop_s.h"

namespace Kestrel {
// What a letter in the names of the correlators stands for.
void write_smearing_info(const std::string& tag, stag_src_enum type, XMLWriter& xml_out, int fuzz_width);

// One correlator, as the group `tag`.
void ks_compute_baryon(const std::string& tag, const LatticeStaggeredPropagator& q1,
                       const LatticeStaggeredPropagator& q2, const LatticeStaggeredPropagator& q3, XMLWriter& xml_out,
                       int j_decay, int t_length);
void ks_compute_baryon(const std::string& tag, const LatticeStaggeredPropagator& q, XMLWriter& xml_out, int j_decay,
                       int t_length);

// The group "baryon_correlators": of the local propagator, or of those of MakeFuzzedCornerProp.
void compute_local_baryon_s(XMLWriter& xml_out, int t_source, int j_decay, int t_length,
                            const LatticeStaggeredPropagator& P);
void compute_vary_baryon_s(XMLWriter& xml_out, int t_source, int fuzz_width, int j_decay, int t_length,
                           const LatticeStaggeredPropagator& P0, const LatticeStaggeredPropagator& P1,
                           const LatticeStaggeredPropagator& P2, const LatticeStaggeredPropagator& P3);
} // namespace Kestrel
