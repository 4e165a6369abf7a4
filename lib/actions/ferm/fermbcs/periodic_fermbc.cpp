#include "actions/ferm/fermbcs/periodic_fermbc.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "registration.h"

namespace Kestrel::WilsonTypePeriodicFermBCEnv {
namespace {
FermBC<LatticeFermion>* create(XMLReader&, const std::string&) { return new PeriodicFermBC<LatticeFermion>; }
} // namespace

const std::string name = "PERIODIC_FERMBC";
bool registerAll() { return registerKind<FermBCFactory<LatticeFermion>, create>(name); }
} // namespace Kestrel::WilsonTypePeriodicFermBCEnv
