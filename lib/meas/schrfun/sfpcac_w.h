// The correlators of the Schroedinger functional for the PCAC mass and for the normalisation of currents.
#pragma once

#include "state.h"
#include "syssolver.h"
#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes the correlators f_P and f_A of quarks from either boundary of the Schroedinger functional. ZVfactP adds the
// correlators that normalise the vector current; ZAfactP those that normalise the axial one, with insertions at slices
// 1 <= y0 < x0 <= Lt - 2. Throws std::bad_cast unless the state's boundary condition is a SchrFermBC. Collective.
void SFpcac(Handle<SystemSolver<LatticeFermion>> qprop, Handle<FermState<LatticeFermion>> state, const SftMom& phases,
            bool ZVfactP, bool ZAfactP, int x0, int y0, XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
