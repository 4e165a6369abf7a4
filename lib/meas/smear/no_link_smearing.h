// The link smearing that leaves the links as they are.
#pragma once

#include "meas/smear/register_link_smearing.h"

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
} // namespace Kestrel::NoLinkSmearingEnv
