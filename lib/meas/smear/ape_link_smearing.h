// The link smearing "APE_SMEAR".
#pragma once

#include "meas/smear/link_smear_by.h"

namespace Kestrel::APELinkSmearingEnv {
extern const std::string name;
bool registerAll();

// The parameters of APE smearing, from version 1 or 2 of their XML group.
struct Params
{
  int link_smear_num = 0;     // steps
  Real link_smear_fact = 0.0; // the weight of the link; every staple has 1
  int no_smear_dir = -1;      // is neither smeared nor in staples; a number that is no direction excludes none
  int BlkMax = 100;           // sweeps of a projection, at most
  Real BlkAccu = 1e-5;        // the relative change of the trace that ends a projection

  Params() = default;
  Params(XMLReader& xml, const std::string& path);
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

void smear(GaugeField& u, const Params& param);
using LinkSmear = LinkSmearBy<Params, smear>;
inline constexpr auto createSource = createKind<LinkSmearing, LinkSmear, Params>;
} // namespace Kestrel::APELinkSmearingEnv
