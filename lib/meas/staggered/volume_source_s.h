// The noise of the staggered loops, sample after sample.
#pragma once

#include "io/enum_io/enum_stochsrc_io.h"

namespace Kestrel {
// Fills q_source with the next piece of a diluted noise source. The slice, colour, parity and corner of that piece are
// kept by the caller: they start at 0, and every call moves them on. src_seperation is the distance along j_decay
// between slices that are filled together.
void fill_volume_source(LatticeStaggeredFermion& q_source, VolSrc volume_source, int t_length, int* src_slice,
                        int* src_color, int* src_parity, int* src_corner, int src_seperation, int j_decay);

void write_out_source_type(XMLWriter& xml_out, VolSrc volume_source);
} // namespace Kestrel
