// Overlap propagators of several masses from one multi-shift solve a column.
#pragma once

#include "actions/ferm/fermacts/overlap_fermact_base_w.h"

namespace Kestrel {
// Ends the run for a mass of 1 or -1, which has no shift.
void requireShiftableMasses(const multi1d<Real>& masses);

// As OverlapFermActBase::multiQuarkProp.
void multiQuarkProp4_m(multi1d<LatticePropagator>& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src,
                       const OverlapFermActBase& S_f, OverlapFermActBase::State state, const multi1d<Real>& masses,
                       const GroupXML_t& invParam, int n_soln, int& ncg_had);
} // namespace Kestrel
