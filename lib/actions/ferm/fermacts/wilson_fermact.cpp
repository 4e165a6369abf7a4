#include "wilson_fermact.h"

#include "register_fermact.h"

namespace Kestrel {
namespace EvenOddPrecWilsonFermActEnv {
const std::string name = "WILSON";
bool registerAll() { return registerFermAct4D<EvenOddPrecWilsonFermAct, WilsonFermActParams>(name); }
} // namespace EvenOddPrecWilsonFermActEnv

namespace UnprecWilsonFermActEnv {
const std::string name = "UNPRECONDITIONED_WILSON";
bool registerAll() { return registerFermAct4D<UnprecWilsonFermAct, WilsonFermActParams>(name); }
} // namespace UnprecWilsonFermActEnv
} // namespace Kestrel
