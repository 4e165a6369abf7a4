#include "meas/sinks/pt_sink_smearing.h"

#include "meas/sinks/end_smearing.h"

namespace Kestrel::PointQuarkSinkSmearingEnv {
const std::string name = "POINT_SINK";

void read(XMLReader& xml, const std::string& path, Params& param)
{
  XMLReader group(xml, path);
  param.readGroups(group);
}

void write(XMLWriter& xml, const std::string& path, const Params& param)
{
  push(xml, path);
  write(xml, "version", 2);
  write(xml, "SinkType", name);
  xml << param.link_smearing.xml;
  xml << param.displacement.xml;
  pop(xml);
}

static QuarkEnd endOf(const Params& param, bool fermion)
{
  return {.link_smearing = param.link_smearing,
          .displacement = param.displacement,
          .isign = PLUS,
          .title = fermion ? "" : "Point sink",
          .failure = name + ": Caught Exception in displacement: "};
}

bool registerAll() { return registerEndSmearing<Params, endOf>(name); }
} // namespace Kestrel::PointQuarkSinkSmearingEnv
