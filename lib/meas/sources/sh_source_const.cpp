/*
 * Carries the parameters of the shell source between XML and memory, and turns them into the
 * QuarkEnd that tells how a source on one site is smeared and displaced.
 */
#include "meas/sources/sh_source_const.h"

#include "meas/sources/site_source.h"

namespace Kestrel::ShellQuarkSourceConstEnv {
const std::string name = "SHELL_SOURCE";

void read(XMLReader& xml, const std::string& path, Params& param)
{
  XMLReader group(xml, path);
  // The flag for the order of the steps is handed over together with its tag, while the site and
  // j_decay are read here.
  param.readGroups(group, "quark_smear_lastP", param.quark_smear_lastP);
  read(group, "t_srce", param.t_srce);
  read(group, "j_decay", param.j_decay);
}

void write(XMLWriter& xml, const std::string& path, const Params& param)
{
  push(xml, path);
  param.writeGroups(xml, "SourceType", name);
  write(xml, "t_srce", param.t_srce);
  write(xml, "j_decay", param.j_decay);
  write(xml, "quark_smear_lastP", param.quark_smear_lastP);
  pop(xml);
}

// smearFirst is the opposite of quark_smear_lastP, so the default of true gives smearFirst =
// false.
static QuarkEnd endOf(const Params& param)
{
  return {.link_smearing = param.link_smearing,
          .displacement = param.displacement,
          .isign = MINUS,
          .quark_smearing = param.quark_smearing,
          .smearFirst = !param.quark_smear_lastP,
          .title = "Shell source",
          .failure = name + ": Caught Exception smearing: "};
}

bool registerAll() { return registerSiteSource<Params, endOf>(name); }
} // namespace Kestrel::ShellQuarkSourceConstEnv
