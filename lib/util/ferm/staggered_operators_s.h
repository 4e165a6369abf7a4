// Spin and taste structures on staggered propagators: shifts to both sides with staggered signs, one after the other.
#pragma once

#include "kestrel.h"

namespace Kestrel::StaggeredFlavorOperators {
using Quark = LatticeStaggeredPropagator;
using Gauge = multi1d<LatticeColorMatrix>;

// dest times the sign (-1)^(x_0 + .. + x_(mu-1)), or (-1)^(x_(mu+1) + .. + x_3).
void StaggeredEta(Quark& dest, int mu);
void StaggeredZeta(Quark& dest, int mu);

// Below, dest and src are different fields, and all but the scalars are collective.

// u_mu(x) src(x + mu) + u_mu(x - mu)^+ src(x - mu)
void SymShift(Quark& dest, const Quark& src, const Gauge& u, int mu);

// The same with a sign; or several, those of the first direction first. Without directions dest stays as it is.
void EtaShift(Quark& dest, const Quark& src, const Gauge& u, int mu);
void EtaShift(Quark& dest, const Quark& src, const Gauge& u, const multi1d<int>& dirs);
void ZetaShift(Quark& dest, const Quark& src, const Gauge& u, int mu);
void ZetaShift(Quark& dest, const Quark& src, const Gauge& u, const multi1d<int>& dirs);

// Taste structures, from ZetaShift. The tensor is half the commutator, the pseudoscalar the mean over all orders of the
// four directions with their signs, the axial vector that over the orders which begin with mu.
void FlavorScalar(Quark& dest, const Quark& src, const Gauge& u);
void FlavorVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
void FlavorTensor(Quark& dest, const Quark& src, const Gauge& u, int mu, int nu);
void FlavorAxialVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
void FlavorPseudoScalar(Quark& dest, const Quark& src, const Gauge& u);

// Spin structures, the same from EtaShift.
void SpinScalar(Quark& dest, const Quark& src, const Gauge& u);
void SpinVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
void SpinTensor(Quark& dest, const Quark& src, const Gauge& u, int mu, int nu);
void SpinAxialVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
void SpinPseudoScalar(Quark& dest, const Quark& src, const Gauge& u);

// The 24 orders of the four directions and their signs.
class AntiSymmetricTensor4D
{
public:
  static multi1d<int> eps_indx(int k);
  static Real eps_sign(int k);
};
} // namespace Kestrel::StaggeredFlavorOperators
