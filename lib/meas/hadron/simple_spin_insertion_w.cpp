/*
 * Supplies factory functions that read a gamma number from an XML group and return a new insertion
 * object, and registers each under the name that input files use. Propagators and fermions have
 * separate factories, so a name is found only for the field type it was registered with.
 */
#include "meas/hadron/simple_spin_insertion_w.h"

#include "registration.h"

namespace Kestrel::SimpleSpinInsertionEnv {
SpinInsertion<LatticePropagator>* leftSpinProp(XMLReader& xml, const std::string& path)
{
  return new LeftSpinInsert<LatticePropagator>(Params(xml, path));
}

SpinInsertion<LatticePropagator>* rightSpinProp(XMLReader& xml, const std::string& path)
{
  return new RightSpinInsert<LatticePropagator>(Params(xml, path));
}

SpinInsertion<LatticeFermion>* leftSpinFerm(XMLReader& xml, const std::string& path)
{
  return new LeftSpinInsert<LatticeFermion>(Params(xml, path));
}

bool registerAll()
{
  bool success = registerKind<SpinInsertionFactory<LatticePropagator>, leftSpinProp>("LEFT_GAMMA_INSERTION");
  // The operator &= does not short-circuit, so the remaining kinds are registered even after a
  // failure.
  success &= registerKind<SpinInsertionFactory<LatticePropagator>, rightSpinProp>("RIGHT_GAMMA_INSERTION");
  success &= registerKind<SpinInsertionFactory<LatticeFermion>, leftSpinFerm>("GAMMA_INSERTION");
  return success;
}
} // namespace Kestrel::SimpleSpinInsertionEnv
