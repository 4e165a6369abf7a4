#include "meas/inline/hadron/inline_apply_fermstate_w.h"

#include "meas/inline/hadron/apply_fermstate.h"

namespace Kestrel {
using InlineFermState = ApplyFermState<LatticeFermion>;

// The states themselves are registered by the fermion actions.
const std::string InlineFermStateEnv::name = InlineFermState::kind.name;
bool InlineFermStateEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineFermState>});
}
} // namespace Kestrel
