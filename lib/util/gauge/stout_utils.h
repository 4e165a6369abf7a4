// Stout smearing of links, and how a force on the smeared links becomes one on the links before.
#pragma once

#include "boundcond.h"

namespace Kestrel {
// In all of these the mask says which directions are smeared, and are in staples too. rho[mu][nu] is the weight of the
// staples in the plane of mu and nu around a link of direction mu; its diagonal has no effect. Collective.
namespace Stouting {
// One step: next[mu] = exp(i Q_mu) current[mu], with directions that are not smeared copied. next is another field.
void smear_links(const GaugeField& current, GaugeField& next, const multi1d<bool>& mask, const multi2d<Real>& rho);
// The same for the links of one direction, whatever the mask says of it.
LatticeColorMatrix smearedLink(const GaugeField& u, int mu, const multi1d<bool>& mask, const multi2d<Real>& rho);

// The weighted sum C of the staples around the links of direction mu, the Hermitian Q = -i (C u^+)_traceless part, Q^2.
void getQsandCs(const GaugeField& u, LatticeColorMatrix& Q, LatticeColorMatrix& QQ, LatticeColorMatrix& C, int mu,
                const multi1d<bool>& mask, const multi2d<Real>& rho);

// exp(iQ) = f[0] + f[1] Q + f[2] QQ, and with dobs also b1 = df/dc1 and b2 = df/dc0 (exp_coefficients.h).
void getFsAndBs(const LatticeColorMatrix& Q, const LatticeColorMatrix& QQ, multi1d<LatticeComplex>& f,
                multi1d<LatticeComplex>& b1, multi1d<LatticeComplex>& b2, bool dobs);

// F is the derivative of an action by the links after a step and becomes that by u, the links before it: for
// u -> exp(i eps X) u with Hermitian X, dS/deps = Re sum tr(F i X u).
void deriv_recurse(GaugeField& F, const multi1d<bool>& mask, const multi2d<Real>& rho, const GaugeField& u);
} // namespace Stouting

// Wall-clock seconds so far.
namespace StoutLinkTimings {
double getSmearingTime();
double getForceTime();
double getFunctionsTime(); // of getFsAndBs
} // namespace StoutLinkTimings
} // namespace Kestrel
