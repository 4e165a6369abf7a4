/*
 * Registers the displacement that does nothing as NONE for four types of quark field, and writes
 * that name as its only parameter.
 */
#include "meas/smear/no_quark_displacement.h"

#include "meas/smear/quark_fields.h"

namespace Kestrel::NoQuarkDisplacementEnv {
void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  write(xml, "DisplacementType", name);
  pop(xml);
}

const std::string name = "NONE";
bool registerAll() { return registerQuarkKind<QuarkDisplacement, QuarkDisplace, Params>(name); }
} // namespace Kestrel::NoQuarkDisplacementEnv
