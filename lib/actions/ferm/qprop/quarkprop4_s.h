// A staggered propagator from a source.
#pragma once

#include "stagtype_fermact.h"

namespace Kestrel {
// Computes a staggered propagator, one solve for each of the three colours, each logged in xml_out. ncg_had becomes the
// total of iterations.
void quarkProp4(LatticeStaggeredPropagator& q_sol, XMLWriter& xml_out, const LatticeStaggeredPropagator& q_src,
                const StaggeredTypeFermAct& action, StaggeredTypeFermAct::State state, const GroupXML_t& invParam,
                QuarkSpinType, int& ncg_had);
} // namespace Kestrel
