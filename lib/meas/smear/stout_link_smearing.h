// The link smearing "STOUT_SMEAR".
#pragma once

#include "meas/smear/link_smear_by.h"

namespace Kestrel::StoutLinkSmearingEnv {
extern const std::string name;
bool registerAll();

// The parameters of stout smearing, from version 2 or 3 of their XML group.
struct Params
{
  Real link_smear_fact = 0.0; // the weight of every staple
  int link_smear_num = 0;     // steps
  multi1d<bool> smear_dirs;   // by direction: whether its links are smeared and used in staples

  Params() = default;
  Params(XMLReader& xml, const std::string& path);
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

void smear(GaugeField& u, const Params& param);
using LinkSmear = LinkSmearBy<Params, smear>;
inline constexpr auto createSource = createKind<LinkSmearing, LinkSmear, Params>;
} // namespace Kestrel::StoutLinkSmearingEnv
