/*
 * Describes the point sink to the shared smearing code. Its parameters are link smearing and
 * displacement, which are read from and written to an XML group; endOf() turns them into a
 * QuarkEnd.
 */
#include "meas/sinks/pt_sink_smearing.h"

namespace Kestrel::PointQuarkSinkSmearingEnv {
const std::string name = "POINT_SINK";

Params::Params(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  readGroups(group);
}

void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  write(xml, "version", 2);
  write(xml, "SinkType", name);
  xml << link_smearing.xml;
  xml << displacement.xml;
  pop(xml);
}

// No quark smearing is set here, which is what separates this from the shell sink. A fermion gets
// an empty title.
QuarkEnd endOf(const Params& param, bool fermion)
{
  return {.link_smearing = param.link_smearing,
          .displacement = param.displacement,
          .isign = PLUS,
          .title = fermion ? "" : "Point sink",
          .failure = name + ": Caught Exception in displacement: "};
}

bool registerAll() { return registerEndSmearing<SinkSmear, Params>(name); }
} // namespace Kestrel::PointQuarkSinkSmearingEnv
