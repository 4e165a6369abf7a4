/*
 * Carries the parameters of the shell smearing between XML and memory, and turns them into a
 * QuarkEnd. There is no site among them, since the field to smear is given.
 */
#include "meas/sources/sh_source_smearing.h"

namespace Kestrel::ShellQuarkSourceSmearingEnv {
const std::string name = "SHELL_SOURCE";

Params::Params(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  readGroups(group, "quark_smear_lastP", quark_smear_lastP);
  read(group, "j_decay", j_decay);
}

void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  writeGroups(xml, "SourceType", name);
  write(xml, "j_decay", j_decay);
  write(xml, "quark_smear_lastP", quark_smear_lastP);
  pop(xml);
}

// The flag is ignored. Negating quark_smear_lastP keeps the same order of steps as the shell
// source construction has for the same parameters.
QuarkEnd endOf(const Params& param, bool)
{
  return {.link_smearing = param.link_smearing,
          .displacement = param.displacement,
          .isign = MINUS,
          .quark_smearing = param.quark_smearing,
          .smearFirst = !param.quark_smear_lastP,
          .failure = name + ": Caught Exception smearing: "};
}

bool registerAll() { return registerEndSmearing<SourceSmearing, Params>(name); }
} // namespace Kestrel::ShellQuarkSourceSmearingEnv
