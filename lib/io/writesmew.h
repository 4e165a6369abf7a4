// Writes gauge configurations in the Smew format, version 7, in single precision.
#pragma once

#include "io/smew_io.h"

namespace Kestrel {
// Writes a gauge field. Any failure ends the run. The arguments are checked before an existing file is touched.
void writeSmew(const SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, const std::string& file);

// Writes a gauge field with the header that xml holds, in its element "smew".
void writeSmew(XMLBufferWriter& xml, const multi1d<LatticeColorMatrix>& u, const std::string& file);

// Writes part of the gauge field as that of a smaller lattice: the slices t_start to t_end along direction j_decay,
// across the lattice's edge if t_start is larger than t_end.
void writeSmewTrunc(const SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, int j_decay, int t_start,
                    int t_end, const std::string& file);

// Writes the gauge field n_replica times, side by side along direction j_decay, as that of a larger lattice. Sets the
// header's nrow to the size of the present lattice.
void writeSmewReplica(SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, int j_decay, int n_replica,
                      const std::string& file);

// Writes all that comes before the links in a Smew file.
void writeSmewHeader(BinaryWriter& out, const SmewGauge_t& header);
} // namespace Kestrel
