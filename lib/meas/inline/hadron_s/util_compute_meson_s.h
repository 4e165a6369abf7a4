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

// Writes the correlator of the singlet pion, from the propagator of corner 0 and that of the hypercube's far corner,
// for which it solves. Returns the iterations. type and the flags choose the far corner's source only: the shift at the
// sink is always covariant and symmetric.
int compute_singlet_ps(LatticeStaggeredFermion& psi, const LatticeStaggeredPropagator& quark_propagator,
                       stag_src_enum type, bool gauge_shift, bool sym_shift, const GaugeField& u,
                       const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay,
                       int t_source, int t_length);

// Writes the correlators of the local pions that P0 forms with each of P0 to P3, the propagators of
// MakeFuzzedCornerProp.
void compute_vary_ps(const LatticeStaggeredPropagator& P0, const LatticeStaggeredPropagator& P1,
                     const LatticeStaggeredPropagator& P2, const LatticeStaggeredPropagator& P3, const GaugeField& u,
                     bool gauge_shift, bool sym_shift, XMLWriter& xml_out, int j_decay, int t_length, int t_source);
} // namespace Kestrel
