// Gauge fields in lattice record files.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Reads a gauge field from a file of either precision into u, rounded to single precision, and the XML documents of the
// file and of its record. u must have as many links a site as the file. A failure ends the run.
void readGauge(XMLReader& file_xml, XMLReader& record_xml, multi1d<LatticeColorMatrix>& u, const std::string& file,
               Wren_serialparallel_t serpar);

// Writes a gauge field in single precision, with XML documents for the file and for its one record.
void writeGauge(XMLBufferWriter& file_xml, XMLBufferWriter& record_xml, const multi1d<LatticeColorMatrix>& u,
                const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar);
} // namespace Kestrel
