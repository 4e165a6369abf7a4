// Lattice record files of one propagator or one fermion, in double precision. Failures of the file end the run.
#pragma once

#include "io/qprop_io.h"

namespace Kestrel {
// An existing file is replaced. A header becomes the record's document "Propagator".
void writeQprop(const XMLBufferWriter& file_xml, const XMLBufferWriter& record_xml, const LatticePropagator& quark_prop,
                const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar);
void writeQprop(const XMLBufferWriter& file_xml, const KestrelProp_t& header, const LatticePropagator& quark_prop,
                const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar);
void writeFermion(const XMLBufferWriter& file_xml, const XMLBufferWriter& record_xml, const LatticeFermion& fermion,
                  const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar);

// The first record. Where its document holds no header, std::string is thrown.
void readQprop(XMLReader& file_xml, XMLReader& record_xml, LatticePropagator& quark_prop, const std::string& file,
               Wren_serialparallel_t serpar);
void readQprop(XMLReader& file_xml, KestrelProp_t& header, LatticePropagator& quark_prop, const std::string& file,
               Wren_serialparallel_t serpar);
void readFermion(XMLReader& file_xml, XMLReader& record_xml, LatticeFermion& fermion, const std::string& file,
                 Wren_serialparallel_t serpar);
} // namespace Kestrel
