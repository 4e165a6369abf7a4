// The gauge state of links that get their boundary condition first and are stout-smeared then.
#pragma once

#include "state.h"
#include "util/gauge/stout_levels.h"

namespace Kestrel {
class StoutGaugeState : public GaugeState<>
{
public:
  StoutGaugeState(const Handle<GaugeBC<>>& gaugeBC, const StoutFermStateParams& params, const GaugeField& u);

  const GaugeField& getLinks() const override { return levels.fat(); }
  const BoundCond<>& getBC() const override { return *gaugeBC; }
  void deriv(GaugeField& F) const override;

private:
  const Handle<GaugeBC<>> gaugeBC;
  const StoutLevels levels;
};

class CreateStoutGaugeState : public CreateGaugeState<>
{
public:
  CreateStoutGaugeState(const Handle<GaugeBC<>>& gaugeBC, const StoutFermStateParams& params)
      : gaugeBC(gaugeBC), params(params)
  {
  }

  StoutGaugeState* operator()(const GaugeField& u) const override { return new StoutGaugeState(gaugeBC, params, u); }
  const BoundCond<>& getBC() const override { return *gaugeBC; }

private:
  const Handle<GaugeBC<>> gaugeBC;
  const StoutFermStateParams params;
};

namespace CreateStoutGaugeStateEnv {
extern const std::string name;
bool registerAll();
} // namespace CreateStoutGaugeStateEnv
} // namespace Kestrel
