// Writes gauge configurations in the Smew format, version 7, in single precision.
#pragma once

#include "io/smew_io.h"

namespace Kestrel {
// Writes a gauge field in the Smew format. Any failure ends the run. The arguments are checked before an existing file
// is touched.
void writeSmew(const SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, const std::string& file);

// Writes a gauge field in the Smew format, with the file header that xml holds in its element "smew".
void writeSmew(XMLBufferWriter& xml, const multi1d<LatticeColorMatrix>& u, const std::string& file);

// Writes a smaller lattice: the slices t_start to t_end of the gauge field along direction j_decay. They go across the
// lattice's edge if t_start is larger than t_end.
void writeSmewTrunc(const SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, int j_decay, int t_start,
                    int t_end, const std::string& file);

// Writes a larger lattice: n_replica copies of the gauge field, side by side along direction j_decay. The file gets the
// larger extents; the caller's header is set to those of the gauge field.
void writeSmewReplica(SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, int j_decay, int n_replica,
                      const std::string& file);

// Writes all that comes before the links in a Smew file.
void writeSmewHeader(BinaryWriter& out, const SmewGauge_t& header);
} // namespace Kestrel
