// The correlators of the Schroedinger functional for the PCAC mass and for the normalisation of currents.
#pragma once

#include "state.h"
#include "syssolver.h"
#include "util/ft/sftmom.h"

namespace Kestrel {
// Solves for the quarks from both boundaries and writes f_P and f_A; with ZVfactP what normalises the vector current,
// with ZAfactP what normalises the axial one, inserted at slices 1 <= y0 < x0 <= Lt - 2. Throws std::bad_cast unless
// the state's boundary condition is a SchrFermBC. Collective.
void SFpcac(Handle<SystemSolver<LatticeFermion>> qprop, Handle<FermState<LatticeFermion>> state, const SftMom& phases,
            bool ZVfactP, bool ZAfactP, int x0, int y0, XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
