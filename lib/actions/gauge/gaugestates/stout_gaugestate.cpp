/*
 * Builds stout-smeared gauge states and registers their creator. The constructor first imposes the
 * boundary condition on a copy of the links, then gives that copy to the smearing levels, which
 * also receive the condition. deriv goes the other way, from a force on the smeared links to one
 * on the thin links.
 */
#include "actions/gauge/gaugestates/stout_gaugestate.h"

#include "actions/gauge/gaugebcs/gaugebc_aggregate.h"
#include "actions/gauge/gaugestates/gaugestate_aggregate.h"
#include "registration.h"

namespace Kestrel {
namespace {
// Takes u by value, so the condition changes the copy and not the caller's links.
GaugeField modified(const GaugeBC<>& bc, GaugeField u)
{
  bc.modify(u);
  return u;
}
} // namespace

template <class P, class Q>
StoutGaugeState<P, Q>::StoutGaugeState(const Handle<GaugeBC<P, Q>>& gaugeBC, const StoutFermStateParams& params,
                                       const Q& u)
    : gaugeBC(gaugeBC), levels(modified(*gaugeBC, u), params, *gaugeBC)
{
}

template <class P, class Q> void StoutGaugeState<P, Q>::deriv(P& F) const
{
  WrenIO::cout << "WARNING: StoutGaugeState::deriv() is never called in current scheme of things -- the gauge monomial "
                  "doesn't know about it"
               << std::endl;
  levels.fatForceToThin(F, *gaugeBC, true);
  // The thin link multiplies from the left; colour matrices do not commute, so the order matters.
  for (int mu = 0; mu < Nd; ++mu) F[mu] = levels.thin()[mu] * F[mu];
}

template class StoutGaugeState<>;

namespace CreateStoutGaugeStateEnv {
CreateGaugeState<>* createCreator(XMLReader& xml, const std::string& path)
{
  // The condition and the smearing parameters are both read at the same path.
  const Handle<GaugeBC<>> gaugeBC = GaugeTypeGaugeBCEnv::reader(xml, path);
  return new CreateStoutGaugeState<>(gaugeBC, StoutFermStateParams(xml, path));
}

const std::string name = "STOUT_GAUGE_STATE";
bool registerAll() { return registerKind<CreateGaugeStateFactory, createCreator>(name); }
} // namespace CreateStoutGaugeStateEnv
} // namespace Kestrel
