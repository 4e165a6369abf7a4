// The link smearing "HYP_SMEAR".
#pragma once

#include "meas/smear/link_smear_by.h"

namespace Kestrel::HypLinkSmearingEnv {
extern const std::string name;
bool registerAll();

// The parameters of HYP smearing, from version 2 to 5 of their XML group.
struct Params
{
  Real alpha1 = 0.0, alpha2 = 0.0, alpha3 = 0.0; // the weights of the staples, from the last level to the first
  int num_smear = 1;                             // steps
  int no_smear_dir = -1;                         // for a direction, smears with two levels within the slices across it
  int BlkMax = 100;                              // sweeps of a projection, at most
  Real BlkAccu = 1e-5;                           // the relative change of the trace that ends a projection

  Params() = default;
  Params(XMLReader& xml, const std::string& path);
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

void smear(GaugeField& u, const Params& param);
using LinkSmear = LinkSmearBy<Params, smear>;
inline constexpr auto createSource = createKind<LinkSmearing, LinkSmear, Params>;
} // namespace Kestrel::HypLinkSmearingEnv
