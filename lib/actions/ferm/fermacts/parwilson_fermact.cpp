/*
 * Reads the mass and the coefficient H of the parity-breaking Wilson actions, and defines the
 * even-odd and the unpreconditioned action under their input names with one shared parameter type.
 */
#include "parwilson_fermact.h"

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

DEFINE_FERMACT_4D(EvenOddPrecParWilsonFermAct, ParWilsonFermActParams, "PARWILSON")
DEFINE_FERMACT_4D(UnprecParWilsonFermAct, ParWilsonFermActParams, "UNPRECONDITIONED_PARWILSON")
} // namespace Kestrel
