// Sources that start from one site: the point and the shell.
#pragma once

#include "meas/ends/end_smearing.h"
#include "meas/sources/quark_source_construction.h"
#include "meas/sources/srcfil.h"

namespace Kestrel {
template <class T, class Params, QuarkEnd endOf(const Params&)> class SiteSource : public QuarkSourceConstruction<T>
{
public:
  explicit SiteSource(const Params& param) : end(endOf(param)), site(param.t_srce) {}

  T operator()(const GaugeField& links) const override
  {
    WrenIO::cout << end.title << std::endl;
    checkSourceSite(site);
    try {
      GaugeField u = links;
      WrenIO::cout << "Link smearing type = " << end.link_smearing.id << std::endl;
      smearLinks(u, end.link_smearing);
      const QuarkSteps<T> steps(end);
      T source = pointSource<T>(site);
      steps(source, u);
      return source;
    } catch (const std::string& e) {
      abortRun(end.failure + e);
    }
  }

private:
  const QuarkEnd end;
  const multi1d<int> site;
};

// Registers Kind<T>, a source that starts from one site, under its name for propagators and staggered propagators.
template <template <class> class Kind, class Params> bool registerSiteSource(const std::string& name)
{
  const bool steps = registerQuarkSteps();
  return steps & registerFor<LatticePropagator, LatticeStaggeredPropagator>([&name]<class T>() {
           constexpr auto create = createKind<QuarkSourceConstruction<T>, Kind<T>, Params>;
           return registerKind<QuarkSourceConstructionFactory<T>, create>(name);
         });
}
} // namespace Kestrel
