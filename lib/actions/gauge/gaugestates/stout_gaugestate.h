// The gauge state of links that get their boundary condition first and are stout-smeared then.
#pragma once

#include "state.h"
#include "util/gauge/stout_levels.h"

namespace Kestrel {
// Keeps the links before and after smearing: getLinks returns the fat ones, while deriv also needs
// the thin ones.
template <class P = GaugeField, class Q = GaugeField> class StoutGaugeState : public GaugeState<P, Q>
{
public:
  StoutGaugeState(const Handle<GaugeBC<P, Q>>& gaugeBC, const StoutFermStateParams& params, const Q& u);

  // The reference points into levels, so it must not outlive the state.
  const Q& getLinks() const override { return levels.fat(); }
  const BoundCond<P, Q>& getBC() const override { return *gaugeBC; }
  void deriv(P& F) const override;

private:
  const Handle<GaugeBC<P, Q>> gaugeBC;
  // Built in the constructor and const from then on: a changed gauge field needs a new state.
  const StoutLevels levels;
};

// Holds what stays the same from one gauge field to the next, the condition and the smearing
// parameters.
template <class P = GaugeField, class Q = GaugeField> class CreateStoutGaugeState : public CreateGaugeState<P, Q>
{
public:
  CreateStoutGaugeState(const Handle<GaugeBC<P, Q>>& gaugeBC, const StoutFermStateParams& params)
      : gaugeBC(gaugeBC), params(params)
  {
  }

  // Expects links without the condition, as the state's constructor imposes it before smearing.
  StoutGaugeState<P, Q>* operator()(const Q& u) const override { return new StoutGaugeState<P, Q>(gaugeBC, params, u); }
  const BoundCond<P, Q>& getBC() const override { return *gaugeBC; }

private:
  const Handle<GaugeBC<P, Q>> gaugeBC;
  const StoutFermStateParams params;
};

namespace CreateStoutGaugeStateEnv {
extern const std::string name;
CreateGaugeState<>* createCreator(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace CreateStoutGaugeStateEnv
} // namespace Kestrel
