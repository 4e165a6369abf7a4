// Sources that are a number times the unit matrix at every site, whatever the gauge field: walls, waves, noise.
#pragma once

#include "meas/smear/create_kind.h"
#include "meas/sources/quark_source_construction.h"

namespace Kestrel {
template <class Params, LatticeComplex profile(const Params&)>
class ProfileSource : public QuarkSourceConstruction<LatticePropagator>
{
public:
  explicit ProfileSource(const Params& param) : param(param) {}
  LatticePropagator operator()(const GaugeField&) const override { return profile(param); }

private:
  const Params param;
};

template <class Params, LatticeComplex profile(const Params&)> bool registerProfileSource(const std::string& name)
{
  constexpr auto create =
      createKind<QuarkSourceConstruction<LatticePropagator>, ProfileSource<Params, profile>, Params>;
  return registerKind<QuarkSourceConstructionFactory<LatticePropagator>, create>(name);
}
} // namespace Kestrel
