// The disconnected staggered loops: noise sample after noise sample, then means and errors. Each call starts the random
// numbers afresh from CFGNO. The shifts have to be covariant and symmetric. q_source, psi and psi_fuzz end as the last
// sample's. Mass and RsdCG have to be the solver's: RsdCG is only written, Mass also multiplies the Kilcup loop.
#pragma once

#include "actions/ferm/qprop/solve_columns_s.h"
#include "io/enum_io/enum_stochsrc_io.h"

namespace Kestrel {
void ks_local_loops(const StaggeredSolver& solver, LatticeStaggeredFermion& q_source, LatticeStaggeredFermion& psi,
                    const GaugeField& u, XMLWriter& xml_out, bool gauge_shift, bool sym_shift, bool loop_checkpoint,
                    int t_length, Real Mass, int Nsamp, Real RsdCG, int CFGNO, VolSrc volume_source, int src_seperation,
                    int j_decay);

// Measures the disconnected quark loops. Reads flags such as "loop_checkpoint" from "/propagator/param" in xml_in.
void ks_local_loops(const StaggeredSolver& solver, LatticeStaggeredFermion& q_source, LatticeStaggeredFermion& psi,
                    const GaugeField& u, XMLFileWriter& xml_out, XMLReader& xml_in, int t_length, Real Mass, int Nsamp,
                    Real RsdCG, int CFGNO, VolSrc volume_source, int src_seperation, int j_decay);

// Measures the disconnected loops from solutions that are fuzzed along the links u_smr. The Kilcup and the zero-link
// loop take the solutions as they are.
void ks_fuzz_loops(const StaggeredSolver& solver, LatticeStaggeredFermion& q_source, LatticeStaggeredFermion& psi,
                   LatticeStaggeredFermion& psi_fuzz, const GaugeField& u, const GaugeField& u_smr, XMLWriter& xml_out,
                   bool gauge_shift, bool sym_shift, bool loop_checkpoint, int t_length, Real Mass, int Nsamp,
                   Real RsdCG, int CFGNO, VolSrc volume_source, int fuzz_width, int src_seperation, int j_decay);

// Measures the disconnected loops and the connected four-link correlator, with two noise fields a sample.
void ks_local_loops_and_stoch_conn(const StaggeredSolver& solver, LatticeStaggeredFermion& q_source,
                                   LatticeStaggeredFermion& psi, const GaugeField& u, XMLWriter& xml_out,
                                   bool gauge_shift, bool sym_shift, bool loop_checkpoint, int t_length, Real Mass,
                                   int Nsamp, Real RsdCG, int CFGNO, VolSrc volume_source, int src_seperation,
                                   int j_decay);
} // namespace Kestrel
