#include "meas/sources/pt_source_smearing.h"

#include "meas/sinks/end_smearing.h"

namespace Kestrel::PointQuarkSourceSmearingEnv {
const std::string name = "POINT_SOURCE";

void read(XMLReader& xml, const std::string& path, Params& param)
{
  XMLReader group(xml, path);
  param.readGroups(group);
  read(group, "j_decay", param.j_decay);
}

void write(XMLWriter& xml, const std::string& path, const Params& param)
{
  push(xml, path);
  write(xml, "version", 2);
  write(xml, "SourceType", name);
  write(xml, "j_decay", param.j_decay);
  xml << param.link_smearing.xml;
  xml << param.displacement.xml;
  pop(xml);
}

static QuarkEnd endOf(const Params& param, bool)
{
  return {.link_smearing = param.link_smearing,
          .displacement = param.displacement,
          .isign = MINUS,
          .failure = name + ": Caught Exception smearing: "};
}

bool registerAll() { return registerEndSmearing<Params, endOf>(name); }
} // namespace Kestrel::PointQuarkSourceSmearingEnv
