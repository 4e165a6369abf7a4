/*
 * Builds each slice from the two chiralities it needs; quarkAt at s = 0 undoes toWalls by forming
 * that one slice.
 */
#include "dwffld_w.h"

#include "slice_matrix.h"

namespace Kestrel {
namespace {
void shiftedSlice(LatticeFermion& chi, const multi1d<LatticeFermion>& psi, int s, PlusMinus isign)
{
  // Adding the size keeps the index from going negative: for s = 0, MINUS and 8 slices, (0 - 1 +
  // 8) % 8 = 7.
  chi = chiralProjectMinus(psi[s]) + chiralProjectPlus(psi[(s + isign + psi.size()) % psi.size()]);
}
} // namespace

void DwfFld(multi1d<LatticeFermion>& chi, const multi1d<LatticeFermion>& psi, PlusMinus isign)
{
  if (isign != PLUS && isign != MINUS) Wren_error_exit("invalid option");
  ensureSlices(chi, psi.size());
  for (int s = 0; s < psi.size(); ++s) shiftedSlice(chi[s], psi, s, isign);
}

multi1d<LatticeFermion> toWalls(const LatticeFermion& q, int N5)
{
  multi1d<LatticeFermion> psi(N5), chi;
  psi = zero;
  psi[0] = q;
  DwfFld(chi, psi, PLUS);
  return chi;
}

LatticeFermion quarkAt(const multi1d<LatticeFermion>& psi, int s)
{
  LatticeFermion q;
  shiftedSlice(q, psi, s, MINUS);
  return q;
}
} // namespace Kestrel
