// Overlap propagators of several masses from one multi-shift solve a column.
#pragma once

#include "actions/ferm/fermacts/overlap_fermact_base_w.h"

namespace Kestrel {
// Ends the run if a mass is 1 or -1: the multi-shift solve has no shift for it.
void requireShiftableMasses(const multi1d<Real>& masses);

// Computes overlap propagators for several masses m, with one multi-shift solve a column. n_soln chooses what acts on
// the source: 1: (D^-1 - 1) / (1 - m), 2: (D^-dag - 1) / (1 - m), 4: (D^dag D)^-1; 3 ends the run.
void multiQuarkProp4_m(multi1d<LatticePropagator>& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src,
                       const OverlapFermActBase& S_f, OverlapFermActBase::State state, const multi1d<Real>& masses,
                       const GroupXML_t& invParam, int n_soln, int& ncg_had);
} // namespace Kestrel
