#include "meas/smear/stout_link_smearing.h"

#include "io/decay_axis.h"
#include "meas/smear/stout_smear.h"

#include <iterator>

namespace Kestrel::StoutLinkSmearingEnv {
namespace {
// Words, or the digits in which other lists of flags are written.
multi1d<bool> readFlags(XMLReader& group, const std::string& path)
{
  std::string text;
  read(group, path, text);
  std::istringstream list(text);
  const std::vector<std::string> words(std::istream_iterator<std::string>(list), {});
  if (words.size() != Nd) throw path + " should have 4 flags but has " + std::to_string(words.size());
  multi1d<bool> flags(Nd);
  for (int mu = 0; mu < Nd; ++mu) {
    flags[mu] = words[mu] == "true" || words[mu] == "1";
    if (!flags[mu] && words[mu] != "false" && words[mu] != "0")
      throw path + " should be true or false, not " + words[mu];
  }
  return flags;
}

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
  int version = 2;
  if (group.count("version") > 0) read(group, "version", version);
  if (version == 2) {
    int no_smear_dir;
    read(group, "no_smear_dir", no_smear_dir);
    checkDirection("no_smear_dir", no_smear_dir);
    smear_dirs.resize(Nd);
    for (int mu = 0; mu < Nd; ++mu) smear_dirs[mu] = mu != no_smear_dir;
  } else if (version == 3)
    smear_dirs = readFlags(group, "smear_dirs");
  else
    abortRun(name + ": Input version " + std::to_string(version) + " unsupported.");
  read(group, "link_smear_num", link_smear_num);
  read(group, "link_smear_fact", link_smear_fact);
}

void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  write(xml, "version", 3);
  write(xml, "LinkSmearingType", name);
  write(xml, "link_smear_num", link_smear_num);
  write(xml, "link_smear_fact", link_smear_fact);
  write(xml, "smear_dirs", wordsOf(smear_dirs));
  pop(xml);
}

void smear(GaugeField& u, const Params& param)
{
  if (param.link_smear_num <= 0) return;
  WrenIO::cout << "Stout Smear gauge field" << std::endl;
  stoutSmearLinks(u, param.link_smear_num, param.link_smear_fact, param.smear_dirs);
  WrenIO::cout << "Gauge field Stout-smeared!" << std::endl;
}

const std::string name = "STOUT_SMEAR";
bool registerAll() { return registerLinkSmearing<LinkSmear, Params>(name); }
} // namespace Kestrel::StoutLinkSmearingEnv
