// A staggered propagator from a source.
#pragma once

#include "stagtype_fermact.h"

namespace Kestrel {
// Always all three columns. ncg_had becomes the number of all iterations; the solve of every colour is logged.
void quarkProp4(LatticeStaggeredPropagator& q_sol, XMLWriter& xml_out, const LatticeStaggeredPropagator& q_src,
                const StaggeredTypeFermAct& action, StaggeredTypeFermAct::State state, const GroupXML_t& invParam,
                QuarkSpinType, int& ncg_had);
} // namespace Kestrel
