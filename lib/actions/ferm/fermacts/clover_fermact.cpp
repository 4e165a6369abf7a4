/*
 * Binds each clover action class to its parameters and its name; SLIC also brings in registerAll
 * of the fermion states.
 */
#include "clover_fermact.h"

namespace Kestrel {
DEFINE_FERMACT_4D(EvenOddPrecCloverFermAct, CloverFermActParams, "CLOVER")
DEFINE_FERMACT_4D(UnprecCloverFermAct, CloverFermActParams, "UNPRECONDITIONED_CLOVER")
DEFINE_FERMACT_4D(EvenOddPrecSLICFermAct, CloverFermActParams, "SLIC", CreateFermStateEnv::registerAll)
} // namespace Kestrel
