// Lattice record files of one propagator or one fermion, in double precision. Failures of the file end the run.
#pragma once

#include "io/qprop_io.h"

namespace Kestrel {
// Writes a propagator with XML documents for the file and for its one record. An existing file is replaced.
void writeQprop(const XMLBufferWriter& file_xml, const XMLBufferWriter& record_xml, const LatticePropagator& quark_prop,
                const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar);
// Writes a propagator with `header` as the XML document of its record, in an element "Propagator".
void writeQprop(const XMLBufferWriter& file_xml, const KestrelProp_t& header, const LatticePropagator& quark_prop,
                const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar);
void writeFermion(const XMLBufferWriter& file_xml, const XMLBufferWriter& record_xml, const LatticeFermion& fermion,
                  const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar);

// Reads the propagator in a file's first record. file_xml and record_xml are opened on the XML documents of file and
// record.
void readQprop(XMLReader& file_xml, XMLReader& record_xml, LatticePropagator& quark_prop, const std::string& file,
               Wren_serialparallel_t serpar);
// Reads a propagator with the header in its record's element "Propagator". If there is no such element, throws
// std::string.
void readQprop(XMLReader& file_xml, KestrelProp_t& header, LatticePropagator& quark_prop, const std::string& file,
               Wren_serialparallel_t serpar);
void readFermion(XMLReader& file_xml, XMLReader& record_xml, LatticeFermion& fermion, const std::string& file,
                 Wren_serialparallel_t serpar);
} // namespace Kestrel
