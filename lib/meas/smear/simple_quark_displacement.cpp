/*
 * Registers the displacement by hops under its input name, for four types of quark field.
 */
#include "meas/smear/simple_quark_displacement.h"

#include "meas/smear/quark_fields.h"

namespace Kestrel::SimpleQuarkDisplacementEnv {
const std::string name = "SIMPLE_DISPLACEMENT";
bool registerAll() { return registerQuarkKind<QuarkDisplacement, QuarkDisplace, Params>(name); }
} // namespace Kestrel::SimpleQuarkDisplacementEnv
