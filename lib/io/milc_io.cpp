/*
 * Carries a MILC header to and from an XML group with the same two element names on both sides, so
 * what write puts out, read can take back.
 */
#include "io/milc_io.h"

namespace Kestrel {
MILCGauge_t::MILCGauge_t() : nrow(Layout::lattSize()), date(timeText(std::time(nullptr))) {}

void read(XMLReader& xml, const std::string& path, MILCGauge_t& header)
{
  XMLReader group(xml, path);
  read(group, "date", header.date);
  read(group, "nrow", header.nrow);
}

void write(XMLWriter& xml, const std::string& path, const MILCGauge_t& header)
{
  push(xml, path);
  writeHeaderElement(xml, "date", header.date);
  writeHeaderElement(xml, "nrow", header.nrow);
  pop(xml);
}
} // namespace Kestrel
