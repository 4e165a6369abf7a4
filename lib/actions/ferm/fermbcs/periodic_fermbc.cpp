/*
 * Registers a creator for the condition that leaves links and fermions unchanged; it reads nothing
 * from the XML, so its parameters are unnamed.
 */
#include "actions/ferm/fermbcs/periodic_fermbc.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "registration.h"

namespace Kestrel::WilsonTypePeriodicFermBCEnv {
FermBC<LatticeFermion>* createFermBC(XMLReader&, const std::string&) { return new PeriodicFermBC<LatticeFermion>; }

const std::string name = "PERIODIC_FERMBC";
bool registerAll() { return registerKind<FermBCFactory<LatticeFermion>, createFermBC>(name); }
} // namespace Kestrel::WilsonTypePeriodicFermBCEnv
