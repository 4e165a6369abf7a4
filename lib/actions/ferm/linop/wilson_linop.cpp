/*
 * Applies the Wilson matrix fact - D / 2, with the hopping term D, on the whole lattice or in
 * even-odd form on the odd sites. create() must come first, as it sets up both D and the diagonal.
 * Each form has a path for a single fermion, which imposes the boundary condition by modifyF, and
 * one for several in lanes, where the mask does so site by site.
 */
#include "wilson_linop.h"

namespace Kestrel {
namespace {
// An isotropic lattice gives 4 + mass; a factor of 0.5 and mass 0.1 give 1 + 1.5 + 0.1 = 2.6.
double diagonal(const Real& mass, const AnisoParam_t& aniso) { return 1 + 3 * anisoFactor(aniso) + toDouble(mass); }

auto times(double a)
{
  return [a](int, const LaneSpinor& x, const LaneSpinor& y) WREN_INLINE_LAMBDA { return a * x + y; };
}
} // namespace

void UnprecWilsonLinOp::create(Handle<FermState<LatticeFermion>> state, const Real& mass, const AnisoParam_t& aniso)
{
  createHopping(state, aniso);
  fact = diagonal(mass, aniso);
}

void UnprecWilsonLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  // chi must not be psi: the second pass reads psi on the checkerboard that the first has written
  // in chi.
  for (int cb = 0; cb < 2; ++cb) D.apply(chi, fact, psi, -0.5, psi, isign, cb);
  getFermBC().modifyF(chi);
}

void UnprecWilsonLinOp::applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const
{
  for (int cb = 0; cb < 2; ++cb) putSum(chi, times(fact), psi, -0.5, psi, isign, cb);
}

void UnprecWilsonLinOp::deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                              PlusMinus isign) const
{
  derivHopping(ds_u, chi, psi, isign);
}

void EvenOddPrecWilsonLinOp::create(Handle<FermState<LatticeFermion>> state, const Real& mass,
                                    const AnisoParam_t& aniso)
{
  createHopping(state, aniso);
  fact = diagonal(mass, aniso);
}

void EvenOddPrecWilsonLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  LatticeFermion hop;
  D.apply(hop, psi, isign, 0);
  getFermBC().modifyF(hop, rb[0]);
  // The inverse of the even diagonal is folded into the coefficient, which saves a pass over the
  // even sites: fact = 4 gives -0.0625.
  D.apply(chi, fact, psi, -0.25 / fact, hop, isign, 1);
  getFermBC().modifyF(chi, rb[1]);
}

void EvenOddPrecWilsonLinOp::applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi,
                                          PlusMinus isign) const
{
  // Here X already contains 1 / fact, so the next step takes plain -0.25.
  const LaneFermion X = evenLanes(times(1 / fact), psi, isign);
  putSum(chi, times(fact), psi, -0.25, X, isign, 1);
}

void EvenOddPrecWilsonLinOp::evenEvenLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus) const
{
  chi[rb[0]] = fact * psi;
}
void EvenOddPrecWilsonLinOp::evenEvenInvLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus) const
{
  chi[rb[0]] = (1 / fact) * psi;
}
void EvenOddPrecWilsonLinOp::oddOddLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus) const
{
  chi[rb[1]] = fact * psi;
}
} // namespace Kestrel
