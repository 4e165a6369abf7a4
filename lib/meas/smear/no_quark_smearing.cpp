/*
 * Registers the smearing that does nothing as NONE for four types of quark field, and writes that
 * name as "wvf_kind".
 */
#include "meas/smear/no_quark_smearing.h"

#include "meas/smear/quark_fields.h"

namespace Kestrel::NoQuarkSmearingEnv {
void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  write(xml, "wvf_kind", name);
  pop(xml);
}

const std::string name = "NONE";
bool registerAll() { return registerQuarkKind<QuarkSmearing, QuarkSmear, Params>(name); }
} // namespace Kestrel::NoQuarkSmearingEnv
