#include "actions/ferm/linop/lDeltaLs_w.h"

namespace Kestrel {
void lDeltaLs::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus) const
{
  const auto eps = [this](const LatticeFermion& x) {
    LatticeFermion Dx = zero; // the first guess of an operator that solves
    (*D)(Dx, x, PLUS);
    return LatticeFermion(Gamma(15) * (Real(2) * Dx - x));
  };
  chi = Real(0.25) * (psi - eps(eps(psi)));
}
} // namespace Kestrel
