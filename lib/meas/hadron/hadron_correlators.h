// How the correlators of hadrons stand in the output.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// The correlator of one hadron: [momentum][slice].
using Correlator = multi2d<Complex>;

// Reorders the slices of a correlator by their distance from slice t0, around the lattice.
Correlator fromSource(const Correlator& slices, int t0);

// Writes the group "momenta": every momentum, with the correlator's values at it under the tag `name`.
void writeMomenta(XMLWriter& xml, const std::string& name, const SftMom& phases, const Correlator& correlator);

// Writes a group with one "elem" for each kind of hadron: its number under the tag `kind`, and its correlator at each
// momentum under the tag `name`.
void writeCorrelators(XMLWriter& xml, const std::string& group, const std::string& kind, const std::string& name,
                      const SftMom& phases, const multi1d<Correlator>& correlators);

// Writes the XML that describes one record in a file of meson or baryon blocks.
void describeBlock(XMLWriter& xml, const std::string& root, const multi1d<int>& mom, const std::string& type,
                   const std::string& sink);
} // namespace Kestrel
