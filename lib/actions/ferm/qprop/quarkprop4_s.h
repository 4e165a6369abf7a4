// A staggered propagator from a source.
#pragma once

#include "stagtype_fermact.h"

namespace Kestrel {
// Computes a staggered propagator, with one solve for each colour, logged in xml_out. ncg_had becomes their iterations.
void quarkProp4(LatticeStaggeredPropagator& q_sol, XMLWriter& xml_out, const LatticeStaggeredPropagator& q_src,
                const StaggeredTypeFermAct& action, StaggeredTypeFermAct::State state, const GroupXML_t& invParam,
                QuarkSpinType, int& ncg_had);
} // namespace Kestrel
