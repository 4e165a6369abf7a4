// Gauge fields in lattice record files.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Reads a gauge field into u, which must have as many links a site as the file, and rounds it to single precision.
// Opens file_xml and record_xml on the XML documents of the file and of its record. A failure ends the run.
void readGauge(XMLReader& file_xml, XMLReader& record_xml, multi1d<LatticeColorMatrix>& u, const std::string& file,
               Wren_serialparallel_t serpar);

// Writes a gauge field in single precision, with XML documents for the file and for its one record.
void writeGauge(XMLBufferWriter& file_xml, XMLBufferWriter& record_xml, const multi1d<LatticeColorMatrix>& u,
                const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar);
} // namespace Kestrel
