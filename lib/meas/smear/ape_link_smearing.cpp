/*
 * Turns the XML parameters of APE smearing into a smearing of the gauge field. The factory entry
 * made by registerAll reads Params through createSource; the resulting object smears through
 * smear(), which leaves the work to apeSmearLinks.
 */
#include "meas/smear/ape_link_smearing.h"

#include "io/record_version.h"
#include "meas/smear/ape_smear.h"

namespace Kestrel::APELinkSmearingEnv {
Params::Params(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  int version = 1;
  // A group without a version counts as version 1, which leaves BlkMax and BlkAccu at their
  // defaults, 100 and 1e-5.
  if (group.count("version") > 0) read(group, "version", version);
  if (version != 1 && version != 2) abortUnsupportedVersion("Input", version);
  if (version == 2) {
    read(group, "BlkMax", BlkMax);
    read(group, "BlkAccu", BlkAccu);
  }
  read(group, "link_smear_num", link_smear_num);
  read(group, "link_smear_fact", link_smear_fact);
  read(group, "no_smear_dir", no_smear_dir);
}

void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  // Output is in version 2 even if the input was version 1, because only version 2 has a place for
  // the projection's limits.
  write(xml, "version", 2);
  write(xml, "LinkSmearingType", name);
  write(xml, "link_smear_num", link_smear_num);
  write(xml, "link_smear_fact", link_smear_fact);
  write(xml, "no_smear_dir", no_smear_dir);
  write(xml, "BlkMax", BlkMax);
  write(xml, "BlkAccu", BlkAccu);
  pop(xml);
}

void smear(GaugeField& u, const Params& param)
{
  // Zero or negative steps leave u as it is and print nothing.
  if (param.link_smear_num <= 0) return;
  WrenIO::cout << "APE Smear gauge field" << std::endl;
  apeSmearLinks(u, param.link_smear_num, param.link_smear_fact, param.BlkAccu, param.BlkMax, param.no_smear_dir);
  WrenIO::cout << "Gauge field APE-smeared!" << std::endl;
}

const std::string name = "APE_SMEAR";
bool registerAll() { return registerKind<LinkSmearingFactory, createSource>(name); }
} // namespace Kestrel::APELinkSmearingEnv
