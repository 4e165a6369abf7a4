#include "wilson_linop.h"

namespace Kestrel {
namespace {
double diagonal(const Real& mass, const AnisoParam_t& aniso) { return 1 + 3 * anisoFactor(aniso) + toDouble(mass); }

void scale(GaugeField& ds_u, double factor)
{
  for (LatticeColorMatrix& F : ds_u) F *= factor;
}

// Puts a phi + b D psi on checkerboard cb.
void putSum(LaneResult<LatticeFermion>& chi, double a, const LaneFermion& phi, double b, const WilsonHop& D,
            const LaneFermion& psi, PlusMinus isign, int cb, const FermionMask& mask)
{
  const auto hook = [&, a, b](int site, int g, const LaneSpinor& Dpsi)
                        WREN_INLINE_LAMBDA { chi.put(site, g, mask(site, a * phi(site, g) + b * Dpsi)); };
  D.onLanes(psi, isign, cb, hook, phi, chi.field());
}

void clear(GaugeField& ds_u)
{
  ds_u.resize(Nd);
  ds_u = zero;
}
} // namespace

void UnprecWilsonLinOp::create(Handle<FermState<LatticeFermion>> state, const Real& mass, const AnisoParam_t& aniso)
{
  D.create(state, aniso);
  fact = diagonal(mass, aniso);
  mask = FermionMask(getFermBC());
}

void UnprecWilsonLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  for (int cb = 0; cb < 2; ++cb) D.apply(chi, fact, psi, -0.5, psi, isign, cb);
  getFermBC().modifyF(chi);
}

void UnprecWilsonLinOp::applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const
{
  for (int cb = 0; cb < 2; ++cb) putSum(chi, fact, psi, -0.5, D.kernel(), psi, isign, cb, mask);
}

void UnprecWilsonLinOp::deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                              PlusMinus isign) const
{
  D.deriv(ds_u, chi, psi, isign);
  scale(ds_u, -0.5);
}

void EvenOddPrecWilsonLinOp::create(Handle<FermState<LatticeFermion>> state, const Real& mass,
                                    const AnisoParam_t& aniso)
{
  D.create(state, aniso);
  fact = diagonal(mass, aniso);
  mask = FermionMask(getFermBC());
}

void EvenOddPrecWilsonLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  LatticeFermion hop;
  D.apply(hop, psi, isign, 0);
  getFermBC().modifyF(hop, rb[0]);
  D.apply(chi, fact, psi, -0.25 / fact, hop, isign, 1);
  getFermBC().modifyF(chi, rb[1]);
}

void EvenOddPrecWilsonLinOp::applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi,
                                          PlusMinus isign) const
{
  LaneFermion hop(rb[0], psi.lanes());
  const auto keep = [&](int site, int g, const LaneSpinor& Dpsi)
                        WREN_INLINE_LAMBDA { hop(site, g) = mask(site, Dpsi); };
  D.kernel().onLanes(psi, isign, 0, keep, hop);
  putSum(chi, fact, psi, -0.25 / fact, D.kernel(), hop, isign, 1, mask);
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
void EvenOddPrecWilsonLinOp::evenOddLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  D.apply(chi, psi, isign, 0);
  chi[rb[0]] *= -0.5;
}
void EvenOddPrecWilsonLinOp::oddEvenLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  D.apply(chi, psi, isign, 1);
  chi[rb[1]] *= -0.5;
}

void EvenOddPrecWilsonLinOp::derivEvenEvenLinOp(GaugeField& ds_u, const LatticeFermion&, const LatticeFermion&,
                                                PlusMinus) const
{
  clear(ds_u);
}
void EvenOddPrecWilsonLinOp::derivOddOddLinOp(GaugeField& ds_u, const LatticeFermion&, const LatticeFermion&,
                                              PlusMinus) const
{
  clear(ds_u);
}
void EvenOddPrecWilsonLinOp::derivEvenOddLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                                               PlusMinus isign) const
{
  D.deriv(ds_u, chi, psi, isign, 0);
  scale(ds_u, -0.5);
}
void EvenOddPrecWilsonLinOp::derivOddEvenLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                                               PlusMinus isign) const
{
  D.deriv(ds_u, chi, psi, isign, 1);
  scale(ds_u, -0.5);
}
} // namespace Kestrel
