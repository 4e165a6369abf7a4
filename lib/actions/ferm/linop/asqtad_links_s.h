// The links of the asqtad hopping term, from links that carry the boundary condition and the staggered signs. u0 is the
// tadpole factor; the results have their Nd entries already. Collective.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Makes the fat links: every link with its staples of three, five and seven links and the Lepage term.
void Fat7_Links(const GaugeField& u, GaugeField& u_fat, Real u0);

// Makes the links of the Naik term, -U_mu(x) U_mu(x + mu) U_mu(x + 2 mu) / (24 u0^2).
void Triple_Links(const GaugeField& u, GaugeField& u_triple, Real u0);
} // namespace Kestrel
