// Domain-wall propagators together with the correlators that need the fifth dimension: the group "DWF_QuarkProp4".
// The source is put on the walls, so there is no contact term to remove. ncg_had becomes the number of all iterations.
#pragma once

#include "actions/ferm/fermacts/dwf_fermact_base_array_w.h"

namespace Kestrel {
// Computes a propagator of Shamir's domain-wall action. Writes the correlators of the axial currents, and of the
// pseudoscalar density on the walls and at the midpoint. Prints a check of the axial Ward identity.
void dwf_quarkProp4(LatticePropagator& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src, int t_src,
                    int j_decay, Handle<SystemSolverArray<LatticeFermion>> qprop,
                    Handle<FermState<LatticeFermion>> state, const Real& m_q, int& ncg_had);

// Computes a propagator of a domain-wall action with any b5 and c5. Writes the two pseudoscalar correlators, on the
// walls and at the midpoint.
template <class Base, class LinOp>
void nef_quarkProp4(LatticePropagator& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src, int t_src,
                    int j_decay, const DWFermActBase<Base, LinOp>& action, Handle<FermState<LatticeFermion>> state,
                    const GroupXML_t& invParam, int& ncg_had);
} // namespace Kestrel
