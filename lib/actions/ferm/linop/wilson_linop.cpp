#include "wilson_linop.h"

namespace Kestrel {
namespace {
double diagonal(const Real& mass, const AnisoParam_t& aniso) { return 1 + 3 * anisoFactor(aniso) + toDouble(mass); }

void scale(GaugeField& ds_u, double factor)
{
  for (LatticeColorMatrix& F : ds_u) F *= factor;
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
}

void UnprecWilsonLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  for (int cb = 0; cb < 2; ++cb) D.apply(chi, fact, psi, -0.5, psi, isign, cb);
  getFermBC().modifyF(chi);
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
}

void EvenOddPrecWilsonLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  LatticeFermion hop;
  D.apply(hop, psi, isign, 0);
  getFermBC().modifyF(hop, rb[0]);
  D.apply(chi, fact, psi, -0.25 / fact, hop, isign, 1);
  getFermBC().modifyF(chi, rb[1]);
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
