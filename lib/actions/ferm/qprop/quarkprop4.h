// A quark propagator from a source, a column for each colour and spin of the source.
#pragma once

#include "handle.h"
#include "io/enum_io/enum_quarkspintype_io.h"
#include "syssolver.h"

namespace Kestrel {
// Computes a quark propagator, with one solve for each colour and spin of the source. quarkSpinType UPPER solves only
// for source spins 0 and 1 and copies them to 2 and 3, with a minus sign; LOWER copies 2 and 3 to 0 and 1. ncg_had
// becomes the total of iterations.
void quarkProp4(LatticePropagator& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src,
                Handle<SystemSolver<LatticeFermion>> qprop, QuarkSpinType quarkSpinType, int& ncg_had);

// Scales a source to norm 1, so that solvers treat all scales alike, and returns the factor. A source that vanishes in
// single precision stays as it is.
template <class T> double normalizeSource(OLattice<T>& chi)
{
  const double norm = std::sqrt(toDouble(norm2(chi)));
  if (std::isinf(norm)) abortRun("The norm of a column of the source is not finite");
  const double fact = static_cast<float>(norm) != 0 ? 1 / norm : 1;
  chi *= fact;
  return fact;
}

// Writes the iterations and residual of one column as a group "Qprop". A residual that is not finite ends the run.
void writeSolve(XMLWriter& xml_out, int color_source, int spin_source, const SystemSolverResults_t& result);
} // namespace Kestrel
