// The point source: one site, which may then be displaced.
#pragma once

#include "io/xml_group_reader.h"

namespace Kestrel::PointQuarkSourceConstEnv {
// Versions 1 and 2.
struct Params
{
  GroupXML_t displacement;
  GroupXML_t link_smearing;
  int j_decay = -1;
  multi1d<int> t_srce = toArray(Coords{}); // the site
};
void read(XMLReader& xml, const std::string& path, Params& param);
void write(XMLWriter& xml, const std::string& path, const Params& param);

extern const std::string name;
bool registerAll();
} // namespace Kestrel::PointQuarkSourceConstEnv
