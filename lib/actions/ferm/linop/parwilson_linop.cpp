/*
 * Applies a twisted mass, which acts on each site alone, minus half the hopping term. The even-odd
 * form inverts that mass on the even sites and acts on the odd ones. For the adjoint, b changes
 * its sign and the hopping term gets isign.
 */
#include "parwilson_linop.h"

namespace Kestrel {
void TwistedMass::apply(LatticeFermion& chi, const LatticeFermion& psi, const Subset& s) const
{
  forEachSite(s, [&, *this](int site) {
    const auto* const from = &psi.elem(site).elem(0).elem(0);
    auto* const to = &chi.elem(site).elem(0).elem(0);
    // A pack of two components takes the gamma5 factor of its first: with Nc = 3, the one at
    // component 2 spans spins 0 and 1, which therefore need equal factors.
    unrolled<Ns * Nc / 2>(
        [&](int k) WREN_INLINE_LAMBDA { component(2 * k, ComplexPack<2>::load(from + 2 * k)).store(to + 2 * k); });
  });
}

void UnprecParWilsonLinOp::create(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& H)
{
  createHopping(state);
  A = {Nd + toDouble(Mass), toDouble(H)};
}

void UnprecParWilsonLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  // This overwrites chi before the hopping term reads psi, so chi must not be psi.
  A.withSign(isign).apply(chi, psi, all);
  for (int cb = 0; cb < 2; ++cb) addHopping(chi, -0.5, psi, isign, cb);
}

void UnprecParWilsonLinOp::applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const
{
  for (int cb = 0; cb < 2; ++cb) putSum(chi, A.withSign(isign), psi, -0.5, psi, isign, cb);
}

void EvenOddPrecParWilsonLinOp::create(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& H)
{
  createHopping(state);
  A = {Nd + toDouble(Mass), toDouble(H)};
  // The inverse divides by a^2 + b^2; Mass = -4 with H = 0.5 is allowed and gives -2 i gamma5.
  if (A.a == 0 && A.b == 0) abortRun("EvenOddPrecParWilsonLinOp: 4 + Mass and H must not both be 0");
}

void EvenOddPrecParWilsonLinOp::applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi,
                                             PlusMinus isign) const
{
  const LaneFermion X = evenLanes(A.withSign(isign).inverse(), psi, isign);
  putSum(chi, A.withSign(isign), psi, -0.25, X, isign, 1);
}
} // namespace Kestrel
