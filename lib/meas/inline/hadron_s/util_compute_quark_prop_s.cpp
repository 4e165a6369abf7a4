/*
 * Builds sources on the corners of the hypercube, solves for the quark from each and stores the
 * solutions as columns of propagators. The solving functions pack their arguments into a
 * CornerSolves, which then runs a single column, all colors of the first corners, or the cube of
 * eight. Each source goes through the compatibility check before it is made, so arguments that do
 * not fit end the run before their solve. Iteration counts are summed on the way back to the
 * caller, while the XML log covers corner 0 alone.
 */
#include "meas/inline/hadron_s/util_compute_quark_prop_s.h"

#include "meas/smear/ape_smear.h"
#include "meas/smear/fuzz_smear.h"
#include "meas/sources/srcfil.h"
#include "meas/staggered/stag_propShift_s.h"
#include "util/ferm/transf.h"

namespace Kestrel {
namespace {
using Quark = LatticeStaggeredFermion;

struct SourceKind
{
  stag_src_enum type;
  bool gauge_shift, sym_shift;
};

// The arguments that all solves of one call share. It keeps references and a pointer to the
// caller's objects, so it must not outlive them. It is filled by position, so a change in the
// order of the fields has to be repeated wherever one is built.
struct CornerSolves
{
  SourceKind kind;
  const GaugeField& u;
  const StaggeredSolver& solver;
  XMLWriter& xml_out;
  SolverSettings settings;
  int j_decay;
  const GaugeField* u_smr = nullptr; // without them no source is fuzzed
  int fuzz_width = 0;

  Quark source(int corner, int color) const
  {
    const auto& [type, gauge_shift, sym_shift] = kind;
    // The presence of u_smr decides which caller is reported. Without it the check ends the run
    // for FUZZED_SRC, so the pointer is never null where the fuzzing below dereferences it.
    check_qprop_source_compatability(type, gauge_shift, sym_shift, u_smr ? COMPUTE_QPROP_FUZZED : COMPUTE_QPROP);
    Quark chi = cornerSource(type, corner, color, u, sym_shift);
    // chi is both input and output, so the smearing reads from a temporary copy.
    if (type == FUZZED_SRC) fuzz_smear(*u_smr, Quark(chi), chi, fuzz_width, j_decay);
    return chi;
  }

  static void announce(int color) { WrenIO::cout << "Inversion for Color =  " << color << std::endl; }

  // Writes a group for corner 0 only, but returns the iterations for every corner. With Nc = 3,
  // the 24 solves of a cube leave three Qprop groups.
  int logged(int corner, const SolvedColumn& column) const
  {
    if (corner == 0) {
      push(xml_out, "Qprop");
      write(xml_out, "Staggered_src_tag", corner);
      writeSolve(xml_out, settings, column);
      pop(xml_out);
    }
    return column.result.n_count;
  }

  // Calls the solver directly for one color, starting from the caller's psi and copying the
  // solution back into it. The source is built before the watch starts, so the logged time is that
  // of the solver alone.
  int column(Quark& psi, int corner, int color) const
  {
    announce(color);
    SolvedColumn column{source(corner, color), psi};
    StopWatch watch;
    watch.start();
    column.result = (*solver)(column.psi, column.chi);
    watch.stop();
    column.seconds = watch.getTimeInSeconds();
    psi = column.psi;
    return logged(corner, column);
  }

  // props[c] for the first n corners.
  int propagators(Quark& psi, LatticeStaggeredPropagator* props, int n) const
  {
    int ncg_had = 0;
    // One index runs over corners and colors, with color the fastest: for Nc = 3, i = 7 is corner
    // 2, color 1. psi is not handed to the solver as a first guess here, unlike in column; it only
    // receives solutions.
    solveColumns(
        *solver, n * Nc, [&](int i, Quark& chi) { chi = source(i / Nc, i % Nc); }, [](int i) { announce(i % Nc); },
        [&](int i, SolvedColumn& column) {
          ncg_had += logged(i / Nc, column);
          FermToProp(column.psi, props[i / Nc], i % Nc);
          // Comes last, because the swap takes the solution out of column.psi, which FermToProp
          // still has to read.
          std::swap(psi, column.psi);
        });
    return ncg_had;
  }

  int cube(multi1d<LatticeStaggeredPropagator>& props) const
  {
    // An array that already has eight entries keeps its storage, and its contents are overwritten
    // by the solves.
    if (props.size() != 8) props.resize(8);
    // The cube's callers do not ask for the last solution, so psi is local and dropped.
    Quark psi;
    return propagators(psi, props.begin(), 8);
  }
};

const char* callerName(func_flag caller)
{
  switch (caller) {
  case COMPUTE_QPROP_FUZZED:
    return "compute_quark_propagator_s (fuzzed version)";
  case COMPUTE_QPROP:
    return "compute_quark_propagator_s (non-fuzzed version)";
  case COMPUTE_SINGLET_PS:
    return "compute_singlet_ps";
  }
  // Reached for a number outside the enumerators, which a func_flag can hold because its
  // underlying type is int.
  return "unknown function";
}

// Returns the text for the first rule that the arguments break, or null if they fit. What passes
// is GAUGE_INVAR_LOCAL_SOURCE with gauge_shift, whatever sym_shift is; LOCAL_SRC with both flags
// false; and FUZZED_SRC with both flags false if the caller is COMPUTE_QPROP_FUZZED.
const char* objection(stag_src_enum type, bool gauge_shift, bool sym_shift, func_flag caller)
{
  const bool covariant = type == GAUGE_INVAR_LOCAL_SOURCE;
  if (type == FUZZED_SRC && caller == COMPUTE_QPROP) return "Somehow called no-fuzzing version with FUZZED_SRC";
  if (gauge_shift && !covariant) return "Source type not gauge invariant.\nProbably not what you want.";
  if (!gauge_shift && covariant) return "GAUGE_INVAR_LOCAL_SOURCE needs gauge shifting";
  if (!gauge_shift && sym_shift) return "Symmetric shifts not implemented for non-gauge-invariant sources";
  if (type == FUZZED_SRC && caller == COMPUTE_SINGLET_PS) return "The singlet has no fuzzed source";
  return nullptr;
}
} // namespace

const char* sourceName(stag_src_enum type)
{
  // Indexed by the enum's value, so the order has to match stag_src_enum.
  constexpr const char* names[] = {"LOCAL_SRC", "FUZZED_SRC", "GAUGE_INVAR_LOCAL_SOURCE"};
  // The cast turns a negative number into a huge one, such as -1 into 4294967295, so one
  // comparison rejects both ends of the range.
  return unsigned(type) < std::size(names) ? names[type] : nullptr;
}

bool check_qprop_source_compatability(stag_src_enum type, bool gauge_shift, bool sym_shift, func_flag caller)
{
  const std::string name = callerName(caller);
  // Has to come before the next check, whose message appends sourceName(type) to a string and so
  // needs it not to be null.
  if (!sourceName(type)) abortRun("Unknown type of source in" + name);
  const auto text = [](bool flag) { return flag ? "true" : "false"; };
  if (const char* const message = objection(type, gauge_shift, sym_shift, caller))
    abortRun("In " + name + " you used: \n  " + sourceName(type) + "\n  gauge_shift=" + text(gauge_shift) +
             "\n  sym_shift=" + text(sym_shift) + "\n" + message);
  return true;
}

Quark cornerSource(stag_src_enum type, int corner, int color, const GaugeField& u, bool sym_shift)
{
  const bool covariant = type == GAUGE_INVAR_LOCAL_SOURCE;
  Quark point = zero;
  // A covariant source starts on corner 0 whatever corner is asked for, and the shift along the
  // links then moves it. The other types are put on their corner at once and need no links.
  srcfil(point, cornerVector(covariant ? 0 : corner), color);
  if (covariant) return shiftDeltaPropCov(cornerVector(corner), point, u, sym_shift);
  return point;
}

// Writes into whichever group the caller has open. That lets the log of corner 0 put its
// Staggered_src_tag ahead of these entries.
void writeSolve(XMLWriter& xml_out, const SolverSettings& solver, const SolvedColumn& column)
{
  write(xml_out, "Mass", solver.Mass);
  write(xml_out, "RsdCG", solver.RsdCG);
  write(xml_out, "n_count", column.result.n_count);
  write(xml_out, "time_in_sec", column.seconds);
}

// Leaves u_smr null, so FUZZED_SRC ends the run here; the overload with fuzz_width accepts it.
int compute_quark_propagator_s(Quark& psi, stag_src_enum type, bool gauge_shift, bool sym_shift, const GaugeField& u,
                               const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay,
                               int src_ind, int color_source)
{
  const SourceKind kind{.type = type, .gauge_shift = gauge_shift, .sym_shift = sym_shift};
  const SolverSettings settings{.RsdCG = RsdCG, .Mass = Mass};
  const CornerSolves solves{kind, u, solver, xml_out, settings, j_decay};
  return solves.column(psi, src_ind, color_source);
}

int compute_quark_propagator_s(Quark& psi, stag_src_enum type, bool gauge_shift, bool sym_shift, int fuzz_width,
                               const GaugeField& u, const GaugeField& u_smr, const StaggeredSolver& solver,
                               XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay, int src_ind, int color_source)
{
  const SourceKind kind{.type = type, .gauge_shift = gauge_shift, .sym_shift = sym_shift};
  const SolverSettings settings{.RsdCG = RsdCG, .Mass = Mass};
  const CornerSolves solves{kind, u, solver, xml_out, settings, j_decay, &u_smr, fuzz_width};
  return solves.column(psi, src_ind, color_source);
}

int MakeCornerProp(Quark& psi, bool gauge_shift, bool sym_shift, const GaugeField& u, const StaggeredSolver& solver,
                   XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay, LatticeStaggeredPropagator& result,
                   stag_src_enum type)
{
  WrenIO::cout << "LOCAL INVERSIONS" << std::endl;
  const SourceKind kind{.type = type, .gauge_shift = gauge_shift, .sym_shift = sym_shift};
  const SolverSettings settings{.RsdCG = RsdCG, .Mass = Mass};
  const CornerSolves solves{kind, u, solver, xml_out, settings, j_decay};
  // The single propagator is passed as an array of one, which gives Nc solves.
  return solves.propagators(psi, &result, 1);
}

int MakeFuzzedCornerProp(Quark& psi, int fuzz_width, bool gauge_shift, bool sym_shift, const GaugeField& u,
                         const GaugeField& u_smr, const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG,
                         Real Mass, int j_decay, bool fuzzed_sinks, Quark& psi_fuzz, LatticeStaggeredPropagator& P0,
                         LatticeStaggeredPropagator& P1, LatticeStaggeredPropagator& P2, LatticeStaggeredPropagator& P3)
{
  // The type of source is fixed here, so gauge_shift has to be true or the check ends the run.
  const SourceKind kind{.type = GAUGE_INVAR_LOCAL_SOURCE, .gauge_shift = gauge_shift, .sym_shift = sym_shift};
  const SolverSettings settings{.RsdCG = RsdCG, .Mass = Mass};
  const CornerSolves solves{kind, u, solver, xml_out, settings, j_decay, &u_smr, fuzz_width};
  const auto pass = [&](const char* heading, LatticeStaggeredPropagator& local, LatticeStaggeredPropagator& fuzzed) {
    WrenIO::cout << heading << std::endl;
    const int ncg_had = solves.propagators(psi, &local, 1);
    // Fuzzes the sink color by color, after the solves and without new ones. If fuzzed_sinks is
    // false the loop does not run, and fuzzed and psi_fuzz stay as they were. psi is scratch space
    // here and ends with the last color of local.
    for (int color = 0; fuzzed_sinks && color < Nc; ++color) {
      PropToFerm(local, psi, color);
      fuzz_smear(u_smr, psi, psi_fuzz, fuzz_width, j_decay);
      FermToProp(psi_fuzz, fuzzed, color);
    }
    return ncg_had;
  };
  const int ncg_had = pass("LOCAL INVERSIONS", P0, P1);
  return fuzzed_sinks ? ncg_had + pass("FUZZED SOURCE INVERSIONS", P2, P3) : ncg_had;
}

int build_basic_8_props(multi1d<LatticeStaggeredPropagator>& props, stag_src_enum type, bool gauge_shift,
                        bool sym_shift, const GaugeField& u, const StaggeredSolver& solver, XMLWriter& xml_out,
                        Real RsdCG, Real Mass, int j_decay)
{
  const SourceKind kind{.type = type, .gauge_shift = gauge_shift, .sym_shift = sym_shift};
  const SolverSettings settings{.RsdCG = RsdCG, .Mass = Mass};
  const CornerSolves solves{kind, u, solver, xml_out, settings, j_decay};
  return solves.cube(props);
}

int build_basic_8_props(multi1d<LatticeStaggeredPropagator>& props, stag_src_enum type, bool gauge_shift,
                        bool sym_shift, int fuzz_width, const GaugeField& u, const GaugeField& u_smr,
                        const StaggeredSolver& solver, XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay)
{
  const SourceKind kind{.type = type, .gauge_shift = gauge_shift, .sym_shift = sym_shift};
  const SolverSettings settings{.RsdCG = RsdCG, .Mass = Mass};
  const CornerSolves solves{kind, u, solver, xml_out, settings, j_decay, &u_smr, fuzz_width};
  return solves.cube(props);
}

void DoFuzzing(const GaugeField& u, GaugeField& u_smr, int j_decay)
{
  constexpr int steps = 10, BlkMax = 100;
  const Real sm_fact = 2.5, BlkAccu = 1e-5;

  WrenIO::cout << "Starting to APE smear the gauge configuration" << std::endl;
  // The smearing works in place, so it gets a copy and u stays unchanged.
  u_smr = u;
  apeSmearLinks(u_smr, steps, sm_fact, BlkAccu, BlkMax, j_decay);
}
} // namespace Kestrel
