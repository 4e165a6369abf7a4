// Writes the mesons of the staggered spectrum, one group a call. Their times are counted from t_source.
#pragma once

#include "meas/inline/hadron_s/util_compute_quark_prop_s.h"

namespace Kestrel {
// Writes the correlators of a family of staggered mesons, from the propagators of the hypercube's corners 0 to 7.
void compute_8_pions(const multi1d<LatticeStaggeredPropagator>& props, const GaugeField& u, bool gauge_shift,
                     bool sym_shift, XMLWriter& xml_out, int j_decay, int t_length, int t_source);
void compute_8_scalars(const multi1d<LatticeStaggeredPropagator>& props, const GaugeField& u, bool gauge_shift,
                       bool sym_shift, XMLWriter& xml_out, int j_decay, int t_length, int t_source);
void compute_8_vectors(const multi1d<LatticeStaggeredPropagator>& props, const GaugeField& u, bool gauge_shift,
                       bool sym_shift, XMLWriter& xml_out, int j_decay, int t_length, int t_source);

// Writes the correlator of the taste-singlet pion. quark_propagator is the quark from corner 0 of the hypercube. This
// function solves for the quark from the opposite corner; type and sym_shift choose its source, not the shift at the
// sink, which is always covariant and symmetric. Returns the solver's iterations.
int compute_singlet_ps(LatticeStaggeredFermion& psi, const LatticeStaggeredPropagator& quark_propagator,
                       stag_src_enum type, bool gauge_shift, bool sym_shift, const GaugeField& u,
                       const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay,
                       int t_source, int t_length);

// Writes the correlators of the pions of P0 with itself, and with P1 (fuzzed sink), P2 (fuzzed source) and P3 (both).
void compute_vary_ps(const LatticeStaggeredPropagator& P0, const LatticeStaggeredPropagator& P1,
                     const LatticeStaggeredPropagator& P2, const LatticeStaggeredPropagator& P3, const GaugeField& u,
                     bool gauge_shift, bool sym_shift, XMLWriter& xml_out, int j_decay, int t_length, int t_source);
} // namespace Kestrel
