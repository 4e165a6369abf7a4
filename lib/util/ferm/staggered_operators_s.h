// Spin and taste structures on staggered propagators: shifts to both sides with staggered signs, one after the other.
#pragma once

#include "kestrel.h"

namespace Kestrel::StaggeredFlavorOperators {
using Quark = LatticeStaggeredPropagator;
using Gauge = multi1d<LatticeColorMatrix>;

// Multiplies dest by the staggered sign eta_mu(x) = (-1)^(x_0 + .. + x_(mu-1)).
void StaggeredEta(Quark& dest, int mu);
// Multiplies dest by the staggered sign zeta_mu(x) = (-1)^(x_(mu+1) + .. + x_3).
void StaggeredZeta(Quark& dest, int mu);

// Functions with a dest and a src need two different fields and, except for the scalars, are collective.

// The symmetric shift: dest(x) = u_mu(x) src(x + mu) + u_mu(x - mu)^+ src(x - mu).
void SymShift(Quark& dest, const Quark& src, const Gauge& u, int mu);

// Multiplies the symmetric shift of src along mu by the staggered sign eta_mu(x) = (-1)^(x_0 + .. + x_(mu-1)).
void EtaShift(Quark& dest, const Quark& src, const Gauge& u, int mu);
// Shifts src symmetrically along each direction mu in dirs, one after the other, and multiplies by the staggered sign
// eta_mu(x) after each shift. If dirs is empty, dest stays as it is.
void EtaShift(Quark& dest, const Quark& src, const Gauge& u, const multi1d<int>& dirs);
// Multiplies the symmetric shift of src along mu by the staggered sign zeta_mu(x) = (-1)^(x_(mu+1) + .. + x_3).
void ZetaShift(Quark& dest, const Quark& src, const Gauge& u, int mu);
void ZetaShift(Quark& dest, const Quark& src, const Gauge& u, const multi1d<int>& dirs);

// Applies the taste scalar, which is the unit operator: copies src to dest.
void FlavorScalar(Quark& dest, const Quark& src, const Gauge& u);
void FlavorVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
// Applies the taste tensor (Z_nu Z_mu - Z_mu Z_nu) / 2, where Z_mu is the symmetric shift with the sign zeta_mu.
void FlavorTensor(Quark& dest, const Quark& src, const Gauge& u, int mu, int nu);
// Applies the taste axial vector: the sum of eps(mu, nu, rho, sigma) Z_sigma Z_rho Z_nu Z_mu / 6 over nu, rho and
// sigma, where Z_mu is the symmetric shift with the sign zeta_mu.
void FlavorAxialVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
// Applies the taste pseudoscalar: the sum of eps(mu, nu, rho, sigma) Z_sigma Z_rho Z_nu Z_mu / 24 over all indices,
// where Z_mu is the symmetric shift with the sign zeta_mu.
void FlavorPseudoScalar(Quark& dest, const Quark& src, const Gauge& u);

// Applies the spin scalar, which is the unit operator: copies src to dest.
void SpinScalar(Quark& dest, const Quark& src, const Gauge& u);
void SpinVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
// Applies the spin tensor (E_nu E_mu - E_mu E_nu) / 2, where E_mu is the symmetric shift with the sign eta_mu.
void SpinTensor(Quark& dest, const Quark& src, const Gauge& u, int mu, int nu);
// Applies the spin axial vector: the sum of eps(mu, nu, rho, sigma) E_sigma E_rho E_nu E_mu / 6 over nu, rho and sigma,
// where E_mu is the symmetric shift with the sign eta_mu.
void SpinAxialVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
// Applies the spin pseudoscalar: the sum of eps(mu, nu, rho, sigma) E_sigma E_rho E_nu E_mu / 24 over all indices,
// where E_mu is the symmetric shift with the sign eta_mu.
void SpinPseudoScalar(Quark& dest, const Quark& src, const Gauge& u);

// Lists the 24 non-zero entries of the antisymmetric tensor in four dimensions: eps_indx(k) returns the indices of
// entry k, and eps_sign(k) its sign.
class AntiSymmetricTensor4D
{
public:
  static multi1d<int> eps_indx(int k);
  static Real eps_sign(int k);
};
} // namespace Kestrel::StaggeredFlavorOperators
