// Plaquettes: the traces of the smallest loops of links, and the block that heads the output of most measurements.
#pragma once

#include "kestrel.h"

namespace Kestrel {
constexpr int tDir() { return 3; }

// All values are means of Re tr / 3 over the lattice, 1 on the unit field; link is that of the links themselves.
// plane_plaq[mu][nu] is the plaquette of a plane, its diagonal is not set. Collective.
void MesPlq(const multi1d<LatticeColorMatrix>& u, multi2d<Real>& plane_plaq, Real& link);

// Also the means over all planes, over those within space, and over those with the time direction.
void MesPlq(const multi1d<LatticeColorMatrix>& u, Real& w_plaq, Real& s_plaq, Real& t_plaq, multi2d<Real>& plane_plaq,
            Real& link);
void MesPlq(const multi1d<LatticeColorMatrix>& u, Real& w_plaq, Real& s_plaq, Real& t_plaq, Real& link);

// Writes all of these into the open group, or with the Polyakov loops as a group of their own.
void writePlaquettes(XMLWriter& xml, const multi1d<LatticeColorMatrix>& u);
void MesPlq(XMLWriter& xml, const std::string& xml_group, const multi1d<LatticeColorMatrix>& u);
} // namespace Kestrel
