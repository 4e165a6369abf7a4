// Writes gauge configurations in the Smew format, version 7, in single precision.
#pragma once

#include "io/smew_io.h"

namespace Kestrel {
// Any failure ends the run; arguments are checked before an existing file is touched.
void writeSmew(const SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, const std::string& file);
void writeSmew(XMLBufferWriter& xml, const multi1d<LatticeColorMatrix>& u, const std::string& file); // header: "/smew"

// As a smaller lattice: the slices t_start to t_end along direction j_decay, through the lattice's edge if t_start is
// the larger one.
void writeSmewTrunc(const SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, int j_decay, int t_start,
                    int t_end, const std::string& file);

// As a larger lattice: n_replica times along direction j_decay. The header's nrow becomes that of the lattice.
void writeSmewReplica(SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, int j_decay, int n_replica,
                      const std::string& file);

// All that comes before the links.
void writeSmewHeader(BinaryWriter& out, const SmewGauge_t& header);
} // namespace Kestrel
