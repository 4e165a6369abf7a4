/*
 * Reads and writes the source of a gauge field; cfg_file is read even for a generated field, which
 * ignores it.
 */
#include "io/cfgtype_io.h"

namespace Kestrel {
void read(XMLReader& xml, const std::string& path, Cfg_t& cfg)
{
  XMLReader group(xml, path);
  read(group, "cfg_type", cfg.cfg_type);
  read(group, "cfg_file", cfg.cfg_file);
}

void write(XMLWriter& xml, const std::string&, const Cfg_t& cfg)
{
  push(xml, "Cfg");
  write(xml, "cfg_type", cfg.cfg_type);
  write(xml, "cfg_file", cfg.cfg_file);
  pop(xml);
}
} // namespace Kestrel
