/*
 * Registers the insertion that leaves a quark unchanged, once for propagators and once for
 * fermions, under the same name in two factories.
 */
#include "meas/hadron/no_spin_insertion.h"

#include "registration.h"

namespace Kestrel::NoSpinInsertionEnv {
const std::string name = "NONE";

SpinInsertion<LatticePropagator>* createProp(XMLReader&, const std::string&)
{
  return new SpinInsert<LatticePropagator>;
}
SpinInsertion<LatticeFermion>* createFerm(XMLReader&, const std::string&) { return new SpinInsert<LatticeFermion>; }

bool registerAll()
{
  bool success = registerKind<SpinInsertionFactory<LatticePropagator>, createProp>(name);
  // Unlike &&, &= still runs this registration if the first one failed.
  success &= registerKind<SpinInsertionFactory<LatticeFermion>, createFerm>(name);
  return success;
}
} // namespace Kestrel::NoSpinInsertionEnv
