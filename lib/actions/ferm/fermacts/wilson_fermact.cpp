/*
 * Defines the even-odd and the unpreconditioned Wilson action under their input names.
 */
#include "wilson_fermact.h"

namespace Kestrel {
DEFINE_FERMACT_4D(EvenOddPrecWilsonFermAct, WilsonFermActParams, "WILSON")
DEFINE_FERMACT_4D(UnprecWilsonFermAct, WilsonFermActParams, "UNPRECONDITIONED_WILSON")
} // namespace Kestrel
