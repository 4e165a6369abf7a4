// Spin and taste structures on staggered propagators: shifts to both sides with staggered signs, one after the other.
#pragma once

#include "kestrel.h"

namespace Kestrel::StaggeredFlavorOperators {
using Quark = LatticeStaggeredPropagator;
using Gauge = multi1d<LatticeColorMatrix>;

// Multiplies dest by the staggered sign (-1)^(x_0 + .. + x_(mu-1)).
void StaggeredEta(Quark& dest, int mu);
// Multiplies dest by the staggered sign (-1)^(x_(mu+1) + .. + x_3).
void StaggeredZeta(Quark& dest, int mu);

// Functions with a dest and a src need two different fields. All but the scalars are collective.

// The symmetric shift: dest(x) = u_mu(x) src(x + mu) + u_mu(x - mu)^+ src(x - mu).
void SymShift(Quark& dest, const Quark& src, const Gauge& u, int mu);

// The symmetric shift times the sign of StaggeredEta or StaggeredZeta. With a list of directions, does a shift along
// each, the first one first; with an empty list, leaves dest as it is.
void EtaShift(Quark& dest, const Quark& src, const Gauge& u, int mu);
void EtaShift(Quark& dest, const Quark& src, const Gauge& u, const multi1d<int>& dirs);
void ZetaShift(Quark& dest, const Quark& src, const Gauge& u, int mu);
void ZetaShift(Quark& dest, const Quark& src, const Gauge& u, const multi1d<int>& dirs);

// Taste structures of a staggered quark, made of ZetaShift. The tensor is half the commutator of two shifts, the
// pseudoscalar the signed mean over all orders of shifts along the four directions, and the axial vector that over the
// orders which begin with mu.
void FlavorScalar(Quark& dest, const Quark& src, const Gauge& u);
void FlavorVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
void FlavorTensor(Quark& dest, const Quark& src, const Gauge& u, int mu, int nu);
void FlavorAxialVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
void FlavorPseudoScalar(Quark& dest, const Quark& src, const Gauge& u);

// Spin structures of a staggered quark, made of EtaShift as its taste structures are made of ZetaShift.
void SpinScalar(Quark& dest, const Quark& src, const Gauge& u);
void SpinVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
void SpinTensor(Quark& dest, const Quark& src, const Gauge& u, int mu, int nu);
void SpinAxialVector(Quark& dest, const Quark& src, const Gauge& u, int mu);
void SpinPseudoScalar(Quark& dest, const Quark& src, const Gauge& u);

// The antisymmetric tensor in four dimensions: its 24 index sets (eps_indx) and their signs (eps_sign), k from 0 to 23.
class AntiSymmetricTensor4D
{
public:
  static multi1d<int> eps_indx(int k);
  static Real eps_sign(int k);
};
} // namespace Kestrel::StaggeredFlavorOperators
