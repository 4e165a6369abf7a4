#include "meas/sources/pt_source_const.h"

#include "meas/sources/site_source.h"

namespace Kestrel::PointQuarkSourceConstEnv {
const std::string name = "POINT_SOURCE";

void read(XMLReader& xml, const std::string& path, Params& param)
{
  XMLReader group(xml, path);
  param.readGroups(group);
  read(group, "j_decay", param.j_decay);
  read(group, "t_srce", param.t_srce);
}

void write(XMLWriter& xml, const std::string& path, const Params& param)
{
  push(xml, path);
  write(xml, "version", 2);
  write(xml, "SourceType", name);
  write(xml, "j_decay", param.j_decay);
  write(xml, "t_srce", param.t_srce);
  xml << param.link_smearing.xml;
  xml << param.displacement.xml;
  pop(xml);
}

static QuarkEnd endOf(const Params& param)
{
  return {.link_smearing = param.link_smearing,
          .displacement = param.displacement,
          .isign = MINUS,
          .title = "Point source",
          .failure = name + ": Caught Exception in source construction: "};
}

bool registerAll() { return registerSiteSource<Params, endOf>(name); }
} // namespace Kestrel::PointQuarkSourceConstEnv
