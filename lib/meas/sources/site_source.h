// Sources that start from one site: the point and the shell.
#pragma once

#include "meas/sinks/end_smearing.h"
#include "meas/sources/quark_source_construction.h"
#include "meas/sources/srcfil.h"

namespace Kestrel {
template <class T> class SiteSource : public QuarkSourceConstruction<T>
{
public:
  SiteSource(const QuarkEnd& end, const multi1d<int>& site) : end(end), site(site) {}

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

template <class T, class Params, QuarkEnd endOf(const Params&)>
QuarkSourceConstruction<T>* createSiteSource(XMLReader& xml, const std::string& path)
{
  Params param;
  read(xml, path, param);
  return new SiteSource<T>(endOf(param), param.t_srce);
}

// A kind for propagators and staggered propagators, from what its parameters say.
template <class Params, QuarkEnd endOf(const Params&)> bool registerSiteSource(const std::string& name)
{
  const bool steps = registerQuarkSteps();
  return steps & registerFor<LatticePropagator, LatticeStaggeredPropagator>([&name]<class T>() {
           return registerKind<QuarkSourceConstructionFactory<T>, createSiteSource<T, Params, endOf>>(name);
         });
}
} // namespace Kestrel
