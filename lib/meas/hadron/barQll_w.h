// The propagator of a static quark, and the baryons that it forms with two light ones.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Computes the propagator of a static quark, which runs from src_coord along direction 3 to the last slice and is zero
// elsewhere. length is the extent of direction 3.
void HeavyQuarkProp(LatticeColorMatrix& Qprop, const multi1d<LatticeColorMatrix>& u, const multi1d<int>& src_coord,
                    int length);

// Writes the correlators "LambdaQ", "SigmaQx", "SigmaQy" and "SigmaQz" of a static quark Q and two light ones S1 and
// S2, from the source's slice on. With the gamma matrix G of the diquark they are
//   traceColor(Q traceSpin(quarkContract13(S1 G, G S2))).
// Collective.
void Qll(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
         const LatticePropagator& quark_prop_2, const multi1d<int>& src_coord, const SftMom& phases, XMLWriter& xml,
         const std::string& xml_group);

inline void Qll(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop,
                const multi1d<int>& src_coord, const SftMom& phases, XMLWriter& xml, const std::string& xml_group)
{
  Qll(u, quark_prop, quark_prop, src_coord, phases, xml, xml_group);
}
} // namespace Kestrel
