// Plaquettes: the traces of the smallest loops of links, and the block that heads the output of most measurements.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Measures the plaquette of each plane, plane_plaq[mu][nu], and the mean link: Re tr / 3, averaged over the lattice,
// which is 1 on the unit field. The diagonal of plane_plaq is not set. Collective.
void MesPlq(const multi1d<LatticeColorMatrix>& u, multi2d<Real>& plane_plaq, Real& link);

// Measures, beside the plaquette of each plane and the mean link, the average over all planes (w_plaq), over those
// within space (s_plaq), and over those with the time direction (t_plaq).
void MesPlq(const multi1d<LatticeColorMatrix>& u, Real& w_plaq, Real& s_plaq, Real& t_plaq, multi2d<Real>& plane_plaq,
            Real& link);
void MesPlq(const multi1d<LatticeColorMatrix>& u, Real& w_plaq, Real& s_plaq, Real& t_plaq, Real& link);

// Writes all plaquettes and the mean link into the open group.
void writePlaquettes(XMLWriter& xml, const multi1d<LatticeColorMatrix>& u);

// Writes all plaquettes, the mean link and the Polyakov loops as the group xml_group.
void MesPlq(XMLWriter& xml, const std::string& xml_group, const multi1d<LatticeColorMatrix>& u);
} // namespace Kestrel
