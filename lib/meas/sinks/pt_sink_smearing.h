// The point sink: no smearing, but the quark may be displaced.
#pragma once

#include "io/xml_group_reader.h"

namespace Kestrel::PointQuarkSinkSmearingEnv {
// Versions 1 and 2.
struct Params
{
  GroupXML_t displacement;
  GroupXML_t link_smearing;
};
void read(XMLReader& xml, const std::string& path, Params& param);
void write(XMLWriter& xml, const std::string& path, const Params& param);

extern const std::string name;
bool registerAll();
} // namespace Kestrel::PointQuarkSinkSmearingEnv
