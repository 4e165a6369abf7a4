/*
 * Turns staggered quark propagators into meson correlators and writes them as nested XML groups.
 * The three functions for the hypercube each build the correlator object of their family and pass
 * it to one shared helper, which contracts the propagators and dumps the result. The singlet
 * differ in that it first solves for a second propagator of its own. Throughout, compute has to
 * run before dump, and a group is popped in the function that pushed it.
 */
#include "meas/inline/hadron_s/util_compute_meson_s.h"

#include "meas/staggered/mesons_s.h"
#include "util/ferm/transf.h"

namespace Kestrel {
namespace {
using Quark = LatticeStaggeredPropagator;

void writeInGroup(XMLWriter& xml_out, const std::string& group, const staggered_hadron_corr& mesons, int t_source)
{
  push(xml_out, group);
  mesons.dump(t_source, xml_out);
  pop(xml_out);
}

// Takes the correlator object as a temporary, so that a caller can build it in the argument list.
// The result lies two groups deep, for example in Lsink_Lsrc inside Pseudoscalars; the text in
// what goes to the console only.
void cubeMesons(staggered_hadron_corr&& mesons, const char* group, const char* what, const multi1d<Quark>& props,
                XMLWriter& xml_out, int j_decay, int t_source)
{
  push(xml_out, group);
  mesons.compute(props, j_decay);
  writeInGroup(xml_out, "Lsink_Lsrc", mesons, t_source);
  pop(xml_out);
  WrenIO::cout << "Computed 8 basic " << what << std::endl;
}
} // namespace

void compute_8_pions(const multi1d<Quark>& props, const GaugeField& u, bool gauge_shift, bool sym_shift,
                     XMLWriter& xml_out, int j_decay, int t_length, int t_source)
{
  cubeMesons(staggered_pions(t_length, u, shiftOption(gauge_shift, sym_shift)), "Pseudoscalars", "pseudoscalars", props,
             xml_out, j_decay, t_source);
}

void compute_8_scalars(const multi1d<Quark>& props, const GaugeField& u, bool gauge_shift, bool sym_shift,
                       XMLWriter& xml_out, int j_decay, int t_length, int t_source)
{
  cubeMesons(staggered_scalars(t_length, u, shiftOption(gauge_shift, sym_shift)), "Scalars", "scalars", props, xml_out,
             j_decay, t_source);
}

void compute_8_vectors(const multi1d<Quark>& props, const GaugeField& u, bool gauge_shift, bool sym_shift,
                       XMLWriter& xml_out, int j_decay, int t_length, int t_source)
{
  cubeMesons(vector_meson(t_length, u, shiftOption(gauge_shift, sym_shift)), "Vectors", "vector mesons", props, xml_out,
             j_decay, t_source);
}

int compute_singlet_ps(LatticeStaggeredFermion& psi, const Quark& quark_propagator, stag_src_enum type,
                       bool gauge_shift, bool sym_shift, const GaugeField& u, const StaggeredSolver& solver,
                       XMLWriter& xml_out, Real RsdCG, Real Mass, int j_decay, int t_source, int t_length)
{
  // Also rules out FUZZED_SRC, which cornerSource would leave unfuzzed. gauge_shift has no use in
  // this function beyond the check.
  check_qprop_source_compatability(type, gauge_shift, sym_shift, COMPUTE_SINGLET_PS);
  push(xml_out, "Computation_4link_pseudoscalar");

  Quark fromFarCorner;
  int ncg_had = 0;
  // Corner 15 is the far corner of the hypercube. The empty callback means that no color is
  // announced, and each color gets a Qprop group of its own.
  solveColumns(
      *solver, Nc, [&](int color, LatticeStaggeredFermion& chi) { chi = cornerSource(type, 15, color, u, sym_shift); },
      [](int) {},
      [&](int color, SolvedColumn& column) {
        push(xml_out, "Qprop");
        writeSolve(xml_out, {.RsdCG = RsdCG, .Mass = Mass}, column);
        pop(xml_out);
        ncg_had += column.result.n_count;
        FermToProp(column.psi, fromFarCorner, color);
        // Has to follow FermToProp, because after the swap column.psi no longer holds this color's
        // solution.
        std::swap(psi, column.psi);
      });

  staggered_pion_singlet singlet(t_length, u, SYM_GAUGE_INVAR);
  singlet.compute(quark_propagator, fromFarCorner, j_decay);
  singlet.dump(t_source, xml_out);
  pop(xml_out);
  return ncg_had;
}

void compute_vary_ps(const Quark& P0, const Quark& P1, const Quark& P2, const Quark& P3, const GaugeField& u,
                     bool gauge_shift, bool sym_shift, XMLWriter& xml_out, int j_decay, int t_length, int t_source)
{
  // The pairs hold references, so no propagator is copied. A label describes the partner alone:
  // Fsink_Fsrc is P0 contracted with P3.
  const std::pair<const char*, const Quark&> partners[] = {
      {"Lsink_Lsrc", P0}, {"Fsink_Lsrc", P1}, {"Lsink_Fsrc", P2}, {"Fsink_Fsrc", P3}};
  staggered_local_pion pion(t_length, u, shiftOption(gauge_shift, sym_shift));
  push(xml_out, "Meson_correlators");
  for (const auto& [group, P] : partners) {
    pion.compute(P0, P, j_decay);
    writeInGroup(xml_out, group, pion, t_source);
  }
  pop(xml_out);
  WrenIO::cout << "Computed variational fuzzed mesons" << std::endl;
}
} // namespace Kestrel
