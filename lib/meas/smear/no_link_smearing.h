// The link smearing that leaves the links as they are.
#pragma once

#include "meas/smear/link_smear_by.h"

namespace Kestrel::NoLinkSmearingEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  Params() = default;
  Params(XMLReader&, const std::string&) {}
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

inline void smear(GaugeField&, const Params&) {}
using LinkSmear = LinkSmearBy<Params, smear>;
inline constexpr auto createSource = createKind<LinkSmearing, LinkSmear, Params>;
} // namespace Kestrel::NoLinkSmearingEnv
