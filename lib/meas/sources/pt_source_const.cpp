/*
 * Carries the parameters of the point source between XML and memory, and condenses them into the
 * QuarkEnd that SiteSource applies to a unit matrix at t_srce.
 */
#include "meas/sources/pt_source_const.h"

namespace Kestrel::PointQuarkSourceConstEnv {
const std::string name = "POINT_SOURCE";

Params::Params(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  readGroups(group);
  read(group, "j_decay", j_decay);
  read(group, "t_srce", t_srce);
}

void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  // Written as 2 whatever version was read.
  write(xml, "version", 2);
  write(xml, "SourceType", name);
  write(xml, "j_decay", j_decay);
  write(xml, "t_srce", t_srce);
  xml << link_smearing.xml;
  xml << displacement.xml;
  pop(xml);
}

// SiteSource prints title before it checks the site, and puts failure in front of the text of a
// caught exception when it ends the run.
QuarkEnd endOf(const Params& param)
{
  return {.link_smearing = param.link_smearing,
          .displacement = param.displacement,
          .isign = MINUS,
          .title = "Point source",
          .failure = name + ": Caught Exception in source construction: "};
}

bool registerAll() { return registerSiteSource<SourceConst, Params>(name); }
} // namespace Kestrel::PointQuarkSourceConstEnv
