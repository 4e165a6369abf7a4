// The mesons of the staggered spectrum in its output, one group a call, with time counted from t_source.
#pragma once

#include "meas/inline/hadron_s/util_compute_quark_prop_s.h"

namespace Kestrel {
// From the propagators of build_basic_8_props.
void compute_8_pions(const multi1d<LatticeStaggeredPropagator>& props, const GaugeField& u, bool gauge_shift,
                     bool sym_shift, XMLWriter& xml_out, int j_decay, int t_length, int t_source);
void compute_8_scalars(const multi1d<LatticeStaggeredPropagator>& props, const GaugeField& u, bool gauge_shift,
                       bool sym_shift, XMLWriter& xml_out, int j_decay, int t_length, int t_source);
void compute_8_vectors(const multi1d<LatticeStaggeredPropagator>& props, const GaugeField& u, bool gauge_shift,
                       bool sym_shift, XMLWriter& xml_out, int j_decay, int t_length, int t_source);

// Solves for the propagator of the far corner and returns the iterations. The flags choose that source only: the sink's
// shift is always covariant and symmetric.
int compute_singlet_ps(LatticeStaggeredFermion& psi, const LatticeStaggeredPropagator& quark_propagator,
                       stag_src_enum type, bool gauge_shift, bool sym_shift, const GaugeField& u,
                       const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay,
                       int t_source, int t_length);

// The local pion of P0 with each of the propagators of MakeFuzzedCornerProp.
void compute_vary_ps(const LatticeStaggeredPropagator& P0, const LatticeStaggeredPropagator& P1,
                     const LatticeStaggeredPropagator& P2, const LatticeStaggeredPropagator& P3, const GaugeField& u,
                     bool gauge_shift, bool sym_shift, XMLWriter& xml_out, int j_decay, int t_length, int t_source);
} // namespace Kestrel
