/*
 * Carries the parameters of the point smearing between XML and memory, and condenses them into a
 * QuarkEnd with link smearing and displacement but no quark smearing.
 */
#include "meas/sources/pt_source_smearing.h"

namespace Kestrel::PointQuarkSourceSmearingEnv {
const std::string name = "POINT_SOURCE";

Params::Params(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  readGroups(group);
  read(group, "j_decay", j_decay);
}

void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  write(xml, "version", 2);
  write(xml, "SourceType", name);
  write(xml, "j_decay", j_decay);
  xml << link_smearing.xml;
  xml << displacement.xml;
  pop(xml);
}

// The flag is ignored, so the steps are the same for either value; members not named here keep the
// defaults of QuarkEnd.
QuarkEnd endOf(const Params& param, bool)
{
  return {.link_smearing = param.link_smearing,
          .displacement = param.displacement,
          .isign = MINUS,
          .failure = name + ": Caught Exception smearing: "};
}

bool registerAll() { return registerEndSmearing<SourceSmear, Params>(name); }
} // namespace Kestrel::PointQuarkSourceSmearingEnv
