// Sources that are a number times the unit matrix at every site, whatever the gauge field: walls, waves, noise.
#pragma once

#include "meas/smear/create_kind.h"
#include "meas/sources/quark_source_construction.h"

namespace Kestrel {
// Makes a source that is profile(param) times the unit matrix at every site. T is a propagator.
template <class T, class Params, LatticeComplex profile(const Params&)>
class ProfileSource : public QuarkSourceConstruction<T>
{
public:
  explicit ProfileSource(const Params& param) : param(param) {}
  T operator()(const GaugeField&) const override { return profile(param); }

private:
  const Params param;
};

template <template <class> class Kind, class Params> bool registerProfileSource(const std::string& name)
{
  using T = LatticePropagator;
  return registerKind<QuarkSourceConstructionFactory<T>, createKind<QuarkSourceConstruction<T>, Kind<T>, Params>>(name);
}
} // namespace Kestrel
