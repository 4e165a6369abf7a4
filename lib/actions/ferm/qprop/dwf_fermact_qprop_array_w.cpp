/*
 * Solves in five dimensions with chi on the walls, then projects back to four and removes the
 * contact term.
 */
#include "dwf_fermact_qprop_array_w.h"

#include "actions/ferm/linop/dwffld_w.h"

namespace Kestrel {
SystemSolverResults_t DWFQprop::operator()(LatticeFermion& psi, const LatticeFermion& chi) const
{
  const int N5 = PV->size();
  multi1d<LatticeFermion> chi5(N5), psi5(N5);
  (*PV)(chi5, toWalls(chi, N5), PLUS);
  psi5 = zero;
  // The caller's psi serves as the first guess, in slice 0 alone.
  psi5[0] = psi;
  SystemSolverResults_t result = (*invM)(psi5, chi5);

  multi1d<LatticeFermion> r(N5);
  (*M)(r, psi5, PLUS);
  r -= chi5;
  result.resid = sqrt(norm2(r));

  psi = (1 / (1 - toDouble(m_q))) * (quarkAt(psi5, 0) - chi);
  return result;
}
} // namespace Kestrel
