#include "parwilson_fermact.h"

#include "register_fermact.h"
#include "wilson_fermact_params.h"

namespace Kestrel {
ParWilsonFermActParams::ParWilsonFermActParams(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  read(group, "H", H);
  Mass = readMass(group);
}

void read(XMLReader& xml, const std::string& path, ParWilsonFermActParams& param)
{
  param = ParWilsonFermActParams(xml, path);
}

namespace EvenOddPrecParWilsonFermActEnv {
const std::string name = "PARWILSON";
bool registerAll() { return registerFermAct4D<EvenOddPrecParWilsonFermAct, ParWilsonFermActParams>(name); }
} // namespace EvenOddPrecParWilsonFermActEnv

namespace UnprecParWilsonFermActEnv {
const std::string name = "UNPRECONDITIONED_PARWILSON";
bool registerAll() { return registerFermAct4D<UnprecParWilsonFermAct, ParWilsonFermActParams>(name); }
} // namespace UnprecParWilsonFermActEnv
} // namespace Kestrel
