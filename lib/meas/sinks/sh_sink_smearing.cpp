#include "meas/sinks/sh_sink_smearing.h"

#include "meas/sinks/end_smearing.h"

namespace Kestrel::ShellQuarkSinkSmearingEnv {
const std::string name = "SHELL_SINK";

void read(XMLReader& xml, const std::string& path, Params& param)
{
  XMLReader group(xml, path);
  param.readGroups(group, "quark_smear_firstP", param.quark_smear_firstP);
}

void write(XMLWriter& xml, const std::string& path, const Params& param)
{
  push(xml, path);
  param.writeGroups(xml, "SinkType", name);
  write(xml, "quark_smear_firstP", param.quark_smear_firstP);
  pop(xml);
}

static QuarkEnd endOf(const Params& param, bool fermion)
{
  return {.link_smearing = param.link_smearing,
          .displacement = param.displacement,
          .isign = PLUS,
          .quark_smearing = param.quark_smearing,
          .smearFirst = fermion || param.quark_smear_firstP,
          .title = fermion ? "" : "Shell sink",
          .failure = name + ": Caught Exception smearing: "};
}

bool registerAll() { return registerEndSmearing<Params, endOf>(name); }
} // namespace Kestrel::ShellQuarkSinkSmearingEnv
