// A staggered propagator from a source.
#pragma once

#include "solve_columns_s.h"

namespace Kestrel {
// ncg_had becomes the number of all iterations; the solve of every colour is logged.
void quarkProp4(LatticeStaggeredPropagator& q_sol, XMLWriter& xml_out, const LatticeStaggeredPropagator& q_src,
                const StaggeredSolver& qprop, int& ncg_had);
} // namespace Kestrel
