// A quark propagator from a source, a column for each colour and spin of the source.
#pragma once

#include "handle.h"
#include "io/enum_io/enum_quarkspintype_io.h"
#include "syssolver.h"

namespace Kestrel {
// Solves for the source spins of quarkSpinType and fills the other columns from them: UPPER with the negatives of spins
// 0 and 1, LOWER with copies of spins 2 and 3. ncg_had becomes the number of all iterations; every solve is logged.
void quarkProp4(LatticePropagator& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src,
                Handle<SystemSolver<LatticeFermion>> qprop, QuarkSpinType quarkSpinType, int& ncg_had);

// Solvers see a source of norm 1, whatever its scale; what vanishes in single precision counts as zero. Returns the
// factor by which chi has been multiplied.
template <class T> double normalizeSource(OLattice<T>& chi)
{
  const double norm = std::sqrt(toDouble(norm2(chi)));
  if (std::isinf(norm)) abortRun("The norm of a column of the source is not finite");
  const double fact = static_cast<float>(norm) != 0 ? 1 / norm : 1;
  chi *= fact;
  return fact;
}

// The group "Qprop". A residual that is not finite ends the run.
void writeSolve(XMLWriter& xml_out, int color_source, int spin_source, const SystemSolverResults_t& result);
} // namespace Kestrel
