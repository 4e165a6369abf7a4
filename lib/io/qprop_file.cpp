/*
 * Stores one propagator or fermion with its XML in a record file and reads it back. The forms that
 * take a KestrelProp_t only convert it to or from record XML and leave the file to the forms that
 * take the XML itself. The file's writer or reader is a temporary that is gone when its statement
 * ends.
 */
#include "io/qprop_file.h"

namespace Kestrel {
void writeQprop(const XMLBufferWriter& file_xml, const XMLBufferWriter& record_xml, const LatticePropagator& quark_prop,
                const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar)
{
  WrenFileWriter(file_xml, file, volfmt, serpar).write(record_xml, quark_prop);
}

void writeQprop(const XMLBufferWriter& file_xml, const KestrelProp_t& header, const LatticePropagator& quark_prop,
                const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar)
{
  XMLBufferWriter record_xml;
  // The header is the whole document of the record, under the root element that the matching
  // readQprop asks for.
  write(record_xml, "Propagator", header);
  writeQprop(file_xml, record_xml, quark_prop, file, volfmt, serpar);
}

void writeFermion(const XMLBufferWriter& file_xml, const XMLBufferWriter& record_xml, const LatticeFermion& fermion,
                  const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar)
{
  WrenFileWriter(file_xml, file, volfmt, serpar).write(record_xml, fermion);
}

void readQprop(XMLReader& file_xml, XMLReader& record_xml, LatticePropagator& quark_prop, const std::string& file,
               Wren_serialparallel_t serpar)
{
  WrenFileReader(file_xml, file, serpar).read(record_xml, quark_prop);
}

void readQprop(XMLReader& file_xml, KestrelProp_t& header, LatticePropagator& quark_prop, const std::string& file,
               Wren_serialparallel_t serpar)
{
  XMLReader record_xml;
  readQprop(file_xml, record_xml, quark_prop, file, serpar);
  // The header is parsed after the field was read, so an error thrown here leaves quark_prop
  // already overwritten.
  read(record_xml, "/Propagator", header);
}

void readFermion(XMLReader& file_xml, XMLReader& record_xml, LatticeFermion& fermion, const std::string& file,
                 Wren_serialparallel_t serpar)
{
  WrenFileReader(file_xml, file, serpar).read(record_xml, fermion);
}
} // namespace Kestrel
