/*
 * Describes the shell sink to the shared smearing code: link smearing, displacement and quark
 * smearing, with a flag for the order of the last two. endOf() turns the parameters into a
 * QuarkEnd.
 */
#include "meas/sinks/sh_sink_smearing.h"

namespace Kestrel::ShellQuarkSinkSmearingEnv {
const std::string name = "SHELL_SINK";

Params::Params(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  readGroups(group, "quark_smear_firstP", quark_smear_firstP);
}

void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  writeGroups(xml, "SinkType", name);
  write(xml, "quark_smear_firstP", quark_smear_firstP);
  pop(xml);
}

QuarkEnd endOf(const Params& param, bool fermion)
{
  // quark_smear_firstP = false takes effect for propagators only; for a fermion smearFirst is true
  // either way.
  return {.link_smearing = param.link_smearing,
          .displacement = param.displacement,
          .isign = PLUS,
          .quark_smearing = param.quark_smearing,
          .smearFirst = fermion || param.quark_smear_firstP,
          .title = fermion ? "" : "Shell sink",
          .failure = name + ": Caught Exception smearing: "};
}

bool registerAll() { return registerEndSmearing<SinkSmear, Params>(name); }
} // namespace Kestrel::ShellQuarkSinkSmearingEnv
