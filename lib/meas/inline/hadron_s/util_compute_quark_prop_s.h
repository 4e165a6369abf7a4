// The propagators of the staggered spectrum, from point sources on the corners of the hypercube at the origin.
//
// All functions that solve return the sum of their iterations, and leave the last solution in psi. The solves of corner
// 0 are logged in xml_out with RsdCG and Mass, which are the solver's. u_smr are the links that fuzzing goes along.
#pragma once

#include "actions/ferm/qprop/solve_columns_s.h"

namespace Kestrel {
enum stag_src_enum : int {
  LOCAL_SRC = 0,               // on the corner delta
  FUZZED_SRC = 1,              // that, fuzzed
  GAUGE_INVAR_LOCAL_SOURCE = 2 // on the origin, then shifted along the links: to -delta, or to both sides
};
enum func_flag : int { COMPUTE_QPROP_FUZZED = 0, COMPUTE_QPROP = 1, COMPUTE_SINGLET_PS = 2 };

const char* sourceName(stag_src_enum type); // null for a value that is none

// True, or else the run ends: the source has to be as covariant as the shifts at the sink.
bool check_qprop_source_compatability(stag_src_enum type, bool gauge_shift, bool sym_shift, func_flag caller);

// Without the fuzzing of FUZZED_SRC.
LatticeStaggeredFermion cornerSource(stag_src_enum type, int corner, int color, const GaugeField& u, bool sym_shift);

// What the group "Qprop" says of a solve.
void writeSolve(XMLWriter& xml_out, const Real& Mass, const Real& RsdCG, const SolvedColumn& column);

// One column, from the psi given.
int compute_quark_propagator_s(LatticeStaggeredFermion& psi, stag_src_enum type, bool gauge_shift, bool sym_shift,
                               const GaugeField& u, const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG,
                               Real Mass, int j_decay, int src_ind, int color_source);
int compute_quark_propagator_s(LatticeStaggeredFermion& psi, stag_src_enum type, bool gauge_shift, bool sym_shift,
                               int fuzz_width, const GaugeField& u, const GaugeField& u_smr,
                               const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay,
                               int src_ind, int color_source);

// The propagator of corner 0.
int MakeCornerProp(LatticeStaggeredFermion& psi, bool gauge_shift, bool sym_shift, const GaugeField& u,
                   const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay,
                   LatticeStaggeredPropagator& result, stag_src_enum type);

// The same in P0. With fuzzed_sinks P1 is P0 with its sink fuzzed, and P2 and P3 are those two once more: the pass of
// the "fuzzed source" solves the local one.
int MakeFuzzedCornerProp(LatticeStaggeredFermion& psi, int fuzz_width, bool gauge_shift, bool sym_shift,
                         const GaugeField& u, const GaugeField& u_smr, const StaggeredSolver& solver,
                         XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay, bool fuzzed_sinks,
                         LatticeStaggeredFermion& psi_fuzz, LatticeStaggeredPropagator& P0,
                         LatticeStaggeredPropagator& P1, LatticeStaggeredPropagator& P2,
                         LatticeStaggeredPropagator& P3);

// The propagators of the corners 0 to 7.
int build_basic_8_props(multi1d<LatticeStaggeredPropagator>& props, stag_src_enum type, bool gauge_shift,
                        bool sym_shift, const GaugeField& u, const StaggeredSolver& solver, XMLWriter& xml_out,
                        Real RsdCG, Real Mass, int j_decay);
int build_basic_8_props(multi1d<LatticeStaggeredPropagator>& props, stag_src_enum type, bool gauge_shift,
                        bool sym_shift, int fuzz_width, const GaugeField& u, const GaugeField& u_smr,
                        const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay);

// Ten steps of APE smearing in space.
void DoFuzzing(const GaugeField& u, GaugeField& u_smr, int j_decay);
} // namespace Kestrel
