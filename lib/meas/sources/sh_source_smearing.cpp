#include "meas/sources/sh_source_smearing.h"

#include "meas/sinks/end_smearing.h"

namespace Kestrel::ShellQuarkSourceSmearingEnv {
const std::string name = "SHELL_SOURCE";

void read(XMLReader& xml, const std::string& path, Params& param)
{
  XMLReader group(xml, path);
  param.readGroups(group, "quark_smear_lastP", param.quark_smear_lastP);
  read(group, "j_decay", param.j_decay);
}

void write(XMLWriter& xml, const std::string& path, const Params& param)
{
  push(xml, path);
  param.writeGroups(xml, "SourceType", name);
  write(xml, "j_decay", param.j_decay);
  write(xml, "quark_smear_lastP", param.quark_smear_lastP);
  pop(xml);
}

static QuarkEnd endOf(const Params& param, bool)
{
  return {.link_smearing = param.link_smearing,
          .displacement = param.displacement,
          .isign = MINUS,
          .quark_smearing = param.quark_smearing,
          .smearFirst = !param.quark_smear_lastP,
          .failure = name + ": Caught Exception smearing: "};
}

bool registerAll() { return registerEndSmearing<Params, endOf>(name); }
} // namespace Kestrel::ShellQuarkSourceSmearingEnv
