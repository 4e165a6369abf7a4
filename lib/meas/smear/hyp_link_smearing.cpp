/*
 * Reads and writes the parameters of HYP smearing and applies its steps to the gauge field. Each
 * step builds a complete new field from the current one, then exchanges the two.
 */
#include "meas/smear/hyp_link_smearing.h"

#include "io/record_version.h"
#include "meas/smear/hyp_smear.h"

namespace Kestrel::HypLinkSmearingEnv {
Params::Params(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  int version;
  read(group, "version", version);
  if (version < 2 || version > 5) abortUnsupportedVersion("Input", version);
  // Each version adds to the one before, and what a group lacks keeps its default: version 2 means
  // one step in all directions.
  if (version >= 3) read(group, "num_smear", num_smear);
  if (version >= 4) read(group, "no_smear_dir", no_smear_dir);
  if (version >= 5) {
    read(group, "BlkMax", BlkMax);
    read(group, "BlkAccu", BlkAccu);
  }
  read(group, "alpha1", alpha1);
  read(group, "alpha2", alpha2);
  read(group, "alpha3", alpha3);
}

void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  write(xml, "version", 5);
  write(xml, "LinkSmearingType", name);
  write(xml, "alpha1", alpha1);
  write(xml, "alpha2", alpha2);
  write(xml, "alpha3", alpha3);
  write(xml, "num_smear", num_smear);
  write(xml, "no_smear_dir", no_smear_dir);
  write(xml, "BlkMax", BlkMax);
  write(xml, "BlkAccu", BlkAccu);
  pop(xml);
}

void smear(GaugeField& u, const Params& param)
{
  // The names bind by position, so they must follow the order in which Params declares its
  // members.
  const auto& [alpha1, alpha2, alpha3, num_smear, no_smear_dir, BlkMax, BlkAccu] = param;
  if (num_smear <= 0) return;
  WrenIO::cout << "Hyp Smear gauge field" << std::endl;
  GaugeField u_hyp(Nd);
  for (int step = 0; step < num_smear; ++step) {
    // Hyp_Smear3d leaves alpha1 unused, as its links have one level of staples fewer.
    if (no_smear_dir >= 0 && no_smear_dir < Nd)
      Hyp_Smear3d(u, u_hyp, alpha1, alpha2, alpha3, BlkAccu, BlkMax, no_smear_dir);
    else
      Hyp_Smear(u, u_hyp, alpha1, alpha2, alpha3, BlkAccu, BlkMax);
    // Both functions fill all directions of u_hyp, copying a link that is not smeared, so the
    // whole fields can be swapped.
    std::ranges::swap_ranges(u, u_hyp);
  }
  WrenIO::cout << "Gauge field Hyp-smeared!" << std::endl;
}

const std::string name = "HYP_SMEAR";
bool registerAll() { return registerKind<LinkSmearingFactory, createSource>(name); }
} // namespace Kestrel::HypLinkSmearingEnv
