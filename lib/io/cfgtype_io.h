// Where a gauge field comes from.
#pragma once

#include "io/enum_io/enum_cfgtype_io.h"

namespace Kestrel {
struct Cfg_t
{
  CfgType cfg_type = CFG_TYPE_UNIT;
  std::string cfg_file; // ignored for generated fields
};

void read(XMLReader& xml, const std::string& path, Cfg_t& cfg);
void write(XMLWriter& xml, const std::string& path, const Cfg_t& cfg); // always as the group "Cfg"
} // namespace Kestrel
