// Gauge fields in lattice record files.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// A file of either precision; the links have single precision afterwards. Each reader is opened on the document that
// the file has for it. u holds as many links as the record. Failures end the run.
void readGauge(XMLReader& file_xml, XMLReader& record_xml, multi1d<LatticeColorMatrix>& u, const std::string& file,
               Wren_serialparallel_t serpar);

// In single precision.
void writeGauge(XMLBufferWriter& file_xml, XMLBufferWriter& record_xml, const multi1d<LatticeColorMatrix>& u,
                const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar);
} // namespace Kestrel
