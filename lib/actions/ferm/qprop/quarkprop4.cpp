#include "quarkprop4.h"

#include "util/ferm/transf.h"

namespace Kestrel {
namespace {
struct SpinRange
{
  int first, last;
};
SpinRange solvedSpins(QuarkSpinType type)
{
  switch (type) {
  case QUARK_SPIN_TYPE_FULL:
    return {0, 3};
  case QUARK_SPIN_TYPE_UPPER:
    return {0, 1};
  case QUARK_SPIN_TYPE_LOWER:
    return {2, 3};
  }
  return {0, -1};
}
} // namespace

void quarkProp4(LatticePropagator& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src,
                Handle<SystemSolver<LatticeFermion>> qprop, QuarkSpinType quarkSpinType, int& ncg_had)
{
  WrenIO::cout << "Entering quarkProp4" << std::endl;
  push(xml_out, "QuarkProp4");
  ncg_had = 0;

  const SpinRange spins = solvedSpins(quarkSpinType);
  LatticeFermion psi, chi;
  for (int color_source = 0; color_source < Nc; ++color_source)
    for (int spin_source = spins.first; spin_source <= spins.last; ++spin_source) {
      PropToFerm(q_src, chi, color_source, spin_source);

      // Solvers see a source of norm 1, whatever its scale; what vanishes in single precision counts as zero.
      const double norm = std::sqrt(toDouble(norm2(chi)));
      const double fact = static_cast<float>(norm) != 0 ? 1 / norm : 1;
      chi *= fact;
      psi = zero;
      const SystemSolverResults_t result = (*qprop)(psi, chi);
      ncg_had += result.n_count;

      push(xml_out, "Qprop");
      write(xml_out, "color_source", color_source);
      write(xml_out, "spin_source", spin_source);
      write(xml_out, "n_count", result.n_count);
      write(xml_out, "resid", result.resid);
      pop(xml_out);

      psi *= 1 / fact;
      FermToProp(psi, q_sol, color_source, spin_source);

      if (quarkSpinType == QUARK_SPIN_TYPE_UPPER)
        FermToProp(LatticeFermion(-psi), q_sol, color_source, spin_source + 2);
      else if (quarkSpinType == QUARK_SPIN_TYPE_LOWER)
        FermToProp(psi, q_sol, color_source, spin_source - 2);
    }
  pop(xml_out);
  WrenIO::cout << "Exiting quarkProp4" << std::endl;
}
} // namespace Kestrel
