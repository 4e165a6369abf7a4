/*
 * Computes a staggered propagator colour by colour. solveColumns drives the work through
 * callbacks: one cuts a column out of the source and scales it, another logs the solve, undoes the
 * scale and stores the column.
 */
#include "quarkprop4_s.h"

#include "quarkprop4.h"
#include "solve_columns_s.h"
#include "util/ferm/transf.h"

namespace Kestrel {
void quarkProp4(LatticeStaggeredPropagator& q_sol, XMLWriter& xml_out, const LatticeStaggeredPropagator& q_src,
                const StaggeredTypeFermAct& action, StaggeredTypeFermAct::State state, const GroupXML_t& invParam,
                QuarkSpinType, int& ncg_had)
{
  push(xml_out, "QuarkProp4");
  ncg_had = 0;
  const StaggeredSolver qprop(action.qprop(state, invParam));

  // One factor a colour, because solveColumns may make several sources before it hands over the
  // first solution.
  double fact[Nc];
  const auto source = [&](int color, LatticeStaggeredFermion& chi) {
    PropToFerm(q_src, chi, color);
    fact[color] = normalizeSource(chi);
  };
  const auto announce = [](int color) { WrenIO::cout << "quarkprop_s:: doing color  : " << color << std::endl; };
  solveColumns(*qprop, Nc, source, announce, [&](int color, SolvedColumn& column) {
    ncg_had += column.result.n_count;
    push(xml_out, "Qprop");
    write(xml_out, "color_source", color);
    write(xml_out, "n_count", column.result.n_count);
    // The residual belongs to the scaled source, as the scale is undone only below.
    write(xml_out, "resid", column.result.resid);
    pop(xml_out);

    column.psi *= 1 / fact[color];
    FermToProp(column.psi, q_sol, color);
  });
  pop(xml_out);
}
} // namespace Kestrel
