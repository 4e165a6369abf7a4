#include "meas/inline/glue/gluonic_params.h"

#include "actions/gauge/gaugestates/gaugestate_aggregate.h"

namespace Kestrel {
void requireVersion(XMLReader& group, const std::string& record, int supported)
{
  int version;
  read(group, "version", version);
  if (version != supported) abortRun(record + ": " + std::to_string(version) + " unsupported.");
}

void readGluonicParams(XMLReader& xml, const std::string& path, const std::string& record, GluonicParams& params)
{
  XMLReader entry(xml, path), param(entry, "Param");
  requireVersion(param, record, 2);
  params.gauge_state =
      param.count("GaugeState") > 0 ? readXMLGroup(param, "GaugeState", "Name") : CreateGaugeStateEnv::nullXMLGroup();
  read(entry, "NamedObject/gauge_id", params.gauge_id);
}
} // namespace Kestrel
