/*
 * Reads, writes and registers the parameters of stout smearing and runs its steps. Both input
 * versions end up as one flag per direction in smear_dirs, which is all that smear() looks at.
 * Output is in the form of version 3.
 */
#include "meas/smear/stout_link_smearing.h"

#include "io/decay_axis.h"
#include "meas/smear/stout_smear.h"

namespace Kestrel::StoutLinkSmearingEnv {
namespace {
// Other lists of flags are written as digits.
std::string wordsOf(const multi1d<bool>& flags)
{
  std::string text;
  for (const bool flag : flags) text.append(text.empty() ? "" : " ").append(flag ? "true" : "false");
  return text;
}
} // namespace

Params::Params(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  // A group without a version counts as version 2.
  int version = 2;
  if (group.count("version") > 0) read(group, "version", version);
  if (version == 2) {
    int no_smear_dir;
    read(group, "no_smear_dir", no_smear_dir);
    checkDirection("no_smear_dir", no_smear_dir);
    smear_dirs.resize(Nd);
    // All directions but one are smeared: no_smear_dir = 3 gives the flags true, true, true,
    // false.
    for (int mu = 0; mu < Nd; ++mu) smear_dirs[mu] = mu != no_smear_dir;
  } else if (version == 3) {
    read(group, "smear_dirs", smear_dirs);
    if (smear_dirs.size() != Nd) throw "smear_dirs should have 4 flags but has " + std::to_string(smear_dirs.size());
  } else
    abortRun(name + ": Input version " + std::to_string(version) + " unsupported.");
  read(group, "link_smear_num", link_smear_num);
  read(group, "link_smear_fact", link_smear_fact);
}

void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  // Flags can describe choices that a single no_smear_dir cannot, so a group read as version 2 is
  // written as version 3 too.
  write(xml, "version", 3);
  write(xml, "LinkSmearingType", name);
  write(xml, "link_smear_num", link_smear_num);
  write(xml, "link_smear_fact", link_smear_fact);
  // Flags 1, 1, 0, 1 become "true true false true".
  write(xml, "smear_dirs", wordsOf(smear_dirs));
  pop(xml);
}

void smear(GaugeField& u, const Params& param)
{
  // Zero or a negative number of steps leaves the links as they are and prints nothing.
  if (param.link_smear_num <= 0) return;
  WrenIO::cout << "Stout Smear gauge field" << std::endl;
  stoutSmearLinks(u, param.link_smear_num, param.link_smear_fact, param.smear_dirs);
  WrenIO::cout << "Gauge field Stout-smeared!" << std::endl;
}

const std::string name = "STOUT_SMEAR";
bool registerAll() { return registerKind<LinkSmearingFactory, createSource>(name); }
} // namespace Kestrel::StoutLinkSmearingEnv
