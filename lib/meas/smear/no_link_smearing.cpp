/*
 * Registers the link smearing that does nothing as NONE, and writes its parameters, which are a
 * version and that name.
 */
#include "meas/smear/no_link_smearing.h"

namespace Kestrel::NoLinkSmearingEnv {
void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  write(xml, "version", 1);
  write(xml, "LinkSmearingType", name);
  pop(xml);
}

const std::string name = "NONE";
bool registerAll() { return registerKind<LinkSmearingFactory, createSource>(name); }
} // namespace Kestrel::NoLinkSmearingEnv
