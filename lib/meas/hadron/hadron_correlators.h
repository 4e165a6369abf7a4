// How the correlators of hadrons stand in the output.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// By momentum and by slice.
using Correlator = multi2d<Complex>;

// The slices of every momentum in the order of their distance from slice t0, around the lattice.
Correlator fromSource(const Correlator& slices, int t0);

// The group "momenta" of one correlator, which stands in it as `name`.
void writeMomenta(XMLWriter& xml, const std::string& name, const SftMom& phases, const Correlator& correlator);

// A group of one "elem" for each kind of hadron: its number as `kind`, and as `name` the correlator of each momentum.
void writeCorrelators(XMLWriter& xml, const std::string& group, const std::string& kind, const std::string& name,
                      const SftMom& phases, const multi1d<Correlator>& correlators);

// The document of a record in a file of blocks.
void describeBlock(XMLWriter& xml, const std::string& root, const multi1d<int>& mom, const std::string& type,
                   const std::string& sink);
} // namespace Kestrel
