// Stout smearing of links, and how a force on the smeared links becomes one on the links before.
#pragma once

#include "boundcond.h"

namespace Kestrel {
// Functions for stout smearing. mask[mu] says whether links of direction mu are smeared and enter staples. rho[mu][nu]
// is the weight of the staples in the plane of mu and nu around a link of direction mu. All functions but getFsAndBs
// are collective.
namespace Stouting {
// Does one smearing step from the links current to next, which must be another field. Links of directions mu with
// mask[mu] = false are copied.
void smear_links(const GaugeField& current, GaugeField& next, const multi1d<bool>& mask, const multi2d<Real>& rho);
// Returns the links of direction mu after one smearing step. Here mask only chooses the staples: those in the plane of
// mu and nu count if mask[nu] is true.
LatticeColorMatrix smearedLink(const GaugeField& u, int mu, const multi1d<bool>& mask, const multi2d<Real>& rho);

// Computes the exponent Q of a smearing step, which multiplies the links of direction mu by exp(iQ). C is the weighted
// sum of their staples, and QQ is Q^2.
void getQsandCs(const GaugeField& u, LatticeColorMatrix& Q, LatticeColorMatrix& QQ, LatticeColorMatrix& C, int mu,
                const multi1d<bool>& mask, const multi2d<Real>& rho);

// Computes the coefficients f in exp(iQ) = f[0] + f[1] Q + f[2] QQ, where QQ is Q^2. With dobs, also their derivatives:
// b1 with respect to tr Q^2 / 2, and b2 with respect to det Q.
void getFsAndBs(const LatticeColorMatrix& Q, const LatticeColorMatrix& QQ, multi1d<LatticeComplex>& f,
                multi1d<LatticeComplex>& b1, multi1d<LatticeComplex>& b2, bool dobs);

// Turns F, the derivative of an action S with respect to the smeared links, into the derivative with respect to u, the
// links before the smearing step. A change dU of the links changes S by the sum of Re tr(F dU).
void deriv_recurse(GaugeField& F, const multi1d<bool>& mask, const multi2d<Real>& rho, const GaugeField& u);
} // namespace Stouting

// The wall-clock seconds that the program has spent on stout smearing.
namespace StoutLinkTimings {
double getSmearingTime();
double getForceTime();
double getFunctionsTime(); // in getFsAndBs
} // namespace StoutLinkTimings
} // namespace Kestrel
