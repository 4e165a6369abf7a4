/*
 * Solves for a four-dimensional propagator in groups of source columns, as many as the solver
 * takes at once. Each column is normalised, solved, recorded through writeSolve, scaled back and
 * stored. For an upper or lower spin type, half of the spins are solved and the rest are filled in
 * from them.
 */
#include "quarkprop4.h"

#include "util/ferm/transf.h"

namespace Kestrel {
namespace {
struct Column
{
  int color, spin;
};
std::vector<Column> solvedColumns(QuarkSpinType type)
{
  std::vector<Column> columns;
  for (int color = 0; color < Nc; ++color)
    for (int spin = 0; spin < Ns; ++spin)
      if (type == QUARK_SPIN_TYPE_FULL || type == (spin < 2 ? QUARK_SPIN_TYPE_UPPER : QUARK_SPIN_TYPE_LOWER))
        columns.push_back({color, spin});
  return columns;
}
} // namespace

void writeSolve(XMLWriter& xml_out, int color_source, int spin_source, const SystemSolverResults_t& result)
{
  // Stops the run before a NaN or infinity gets into the output or the propagator.
  if (!std::isfinite(toDouble(result.resid))) abortRun("The true residual of a solution is not finite");
  push(xml_out, "Qprop");
  write(xml_out, "color_source", color_source);
  write(xml_out, "spin_source", spin_source);
  write(xml_out, "n_count", result.n_count);
  write(xml_out, "resid", result.resid);
  pop(xml_out);
}

void quarkProp4(LatticePropagator& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src,
                Handle<SystemSolver<LatticeFermion>> qprop, QuarkSpinType quarkSpinType, int& ncg_had)
{
  WrenIO::cout << "Entering quarkProp4" << std::endl;
  push(xml_out, "QuarkProp4");
  ncg_had = 0;

  const std::vector<Column> columns = solvedColumns(quarkSpinType);
  for (std::size_t first = 0; first < columns.size(); first += qprop->columnsAtOnce()) {
    // The last group may be smaller: 12 columns with 8 at once make groups of 8 and 4.
    const int count = std::min<int>(qprop->columnsAtOnce(), columns.size() - first);
    std::vector<LatticeFermion> psi(count), chi(count);
    std::vector<double> fact(count);
    for (int c = 0; c < count; ++c) {
      PropToFerm(q_src, chi[c], columns[first + c].color, columns[first + c].spin);
      fact[c] = normalizeSource(chi[c]);
      psi[c] = zero;
    }
    const std::vector<SystemSolverResults_t> results = qprop->solveColumns(psi, chi);

    for (int c = 0; c < count; ++c) {
      const auto [color_source, spin_source] = columns[first + c];
      ncg_had += results[c].n_count;
      writeSolve(xml_out, color_source, spin_source, results[c]);

      psi[c] *= 1 / fact[c];
      FermToProp(psi[c], q_sol, color_source, spin_source);
      // Upper solves give spins 0 and 1, whose negatives become spins 2 and 3; lower solves give 2
      // and 3, copied unchanged to 0 and 1. This way q_sol is filled for all source spins.
      if (quarkSpinType == QUARK_SPIN_TYPE_UPPER)
        FermToProp(LatticeFermion(-psi[c]), q_sol, color_source, spin_source + 2);
      else if (quarkSpinType == QUARK_SPIN_TYPE_LOWER)
        FermToProp(psi[c], q_sol, color_source, spin_source - 2);
    }
  }
  pop(xml_out);
  WrenIO::cout << "Exiting quarkProp4" << std::endl;
}
} // namespace Kestrel
