#include "clover_fermact.h"

#include "register_fermact.h"

namespace Kestrel {
namespace EvenOddPrecCloverFermActEnv {
const std::string name = "CLOVER";
bool registerAll() { return registerFermAct4D<EvenOddPrecCloverFermAct, CloverFermActParams>(name); }
} // namespace EvenOddPrecCloverFermActEnv

namespace UnprecCloverFermActEnv {
const std::string name = "UNPRECONDITIONED_CLOVER";
bool registerAll() { return registerFermAct4D<UnprecCloverFermAct, CloverFermActParams>(name); }
} // namespace UnprecCloverFermActEnv

namespace EvenOddPrecSLICFermActEnv {
const std::string name = "SLIC";
bool registerAll()
{
  return CreateFermStateEnv::registerAll() & registerFermAct4D<EvenOddPrecSLICFermAct, CloverFermActParams>(name);
}
} // namespace EvenOddPrecSLICFermActEnv
} // namespace Kestrel
