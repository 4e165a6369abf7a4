// The propagators of the staggered spectrum, from a source for each corner of the hypercube at the origin.
//
// All functions that solve return the sum of their iterations, and leave the last solution in psi. The solves of corner
// 0 are logged in xml_out with RsdCG and Mass, which are the solver's. u_smr are the links that fuzzing goes along.
#pragma once

#include "actions/ferm/qprop/solve_columns_s.h"

namespace Kestrel {
enum stag_src_enum : int {
  LOCAL_SRC = 0,               // a point on the corner delta
  FUZZED_SRC = 1,              // a point on the corner delta, fuzzed
  GAUGE_INVAR_LOCAL_SOURCE = 2 // a point on the origin, shifted along the links: to -delta, or to both sides
};
enum func_flag : int { COMPUTE_QPROP_FUZZED = 0, COMPUTE_QPROP = 1, COMPUTE_SINGLET_PS = 2 };

const char* sourceName(stag_src_enum type); // null for a number that is no type

// Ends the run if the arguments do not fit together, such as a gauge-covariant source and plain shifts at the sink.
// Else returns true.
bool check_qprop_source_compatability(stag_src_enum type, bool gauge_shift, bool sym_shift, func_flag caller);

// Makes the source for a corner (0 to 15) of the hypercube. It lies on that corner; GAUGE_INVAR_LOCAL_SOURCE puts it on
// the other side of the origin, or with sym_shift on both sides along each of the corner's directions. For FUZZED_SRC
// the caller has to fuzz it.
LatticeStaggeredFermion cornerSource(stag_src_enum type, int corner, int color, const GaugeField& u, bool sym_shift);

// The solver's residual and the quark's mass, for the output.
struct SolverSettings
{
  Real RsdCG, Mass;
};

// Writes the solver's settings and a solve's iterations and time, as the group "Qprop" holds them.
void writeSolve(XMLWriter& xml_out, const SolverSettings& solver, const SolvedColumn& column);

// Solves for one column, color_source, of the propagator of the hypercube's corner src_ind. psi is the first guess.
int compute_quark_propagator_s(LatticeStaggeredFermion& psi, stag_src_enum type, bool gauge_shift, bool sym_shift,
                               const GaugeField& u, const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG,
                               Real Mass, int j_decay, int src_ind, int color_source);
int compute_quark_propagator_s(LatticeStaggeredFermion& psi, stag_src_enum type, bool gauge_shift, bool sym_shift,
                               int fuzz_width, const GaugeField& u, const GaugeField& u_smr,
                               const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay,
                               int src_ind, int color_source);

// Solves for the propagator of corner 0 of the hypercube.
int MakeCornerProp(LatticeStaggeredFermion& psi, bool gauge_shift, bool sym_shift, const GaugeField& u,
                   const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay,
                   LatticeStaggeredPropagator& result, stag_src_enum type);

// Solves for the propagator from corner 0 of the hypercube. P0 gets it as it is; with fuzzed_sinks, P1 gets it with a
// fuzzed sink. Careful: P2 and P3, meant for a fuzzed source, only repeat P0 and P1.
int MakeFuzzedCornerProp(LatticeStaggeredFermion& psi, int fuzz_width, bool gauge_shift, bool sym_shift,
                         const GaugeField& u, const GaugeField& u_smr, const StaggeredSolver& solver,
                         XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay, bool fuzzed_sinks,
                         LatticeStaggeredFermion& psi_fuzz, LatticeStaggeredPropagator& P0,
                         LatticeStaggeredPropagator& P1, LatticeStaggeredPropagator& P2,
                         LatticeStaggeredPropagator& P3);

// Solves for the propagators of the corners 0 to 7 of the hypercube.
int build_basic_8_props(multi1d<LatticeStaggeredPropagator>& props, stag_src_enum type, bool gauge_shift,
                        bool sym_shift, const GaugeField& u, const StaggeredSolver& solver, XMLWriter& xml_out,
                        Real RsdCG, Real Mass, int j_decay);
int build_basic_8_props(multi1d<LatticeStaggeredPropagator>& props, stag_src_enum type, bool gauge_shift,
                        bool sym_shift, int fuzz_width, const GaugeField& u, const GaugeField& u_smr,
                        const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay);

// Smears the links by ten steps of APE smearing in the directions other than j_decay.
void DoFuzzing(const GaugeField& u, GaugeField& u_smr, int j_decay);
} // namespace Kestrel
