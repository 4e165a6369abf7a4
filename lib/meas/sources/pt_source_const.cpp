#include "meas/sources/pt_source_const.h"

#include "io/record_version.h"
#include "meas/smear/link_smearing_aggregate.h"
#include "meas/smear/quark_displacement_aggregate.h"
#include "meas/smear/quark_fields.h"
#include "meas/sources/quark_source_construction.h"
#include "meas/sources/srcfil.h"
#include "registration.h"

namespace Kestrel::PointQuarkSourceConstEnv {
void read(XMLReader& xml, const std::string& path, Params& param)
{
  XMLReader group(xml, path);
  int version;
  read(group, "version", version);
  if (version != 1 && version != 2) abortUnsupportedVersion("Params:", version);
  param.displacement = QuarkDisplacementEnv::reader(group, version);
  param.link_smearing = LinkSmearingEnv::reader(group);
  read(group, "j_decay", param.j_decay);
  read(group, "t_srce", param.t_srce);
}

void write(XMLWriter& xml, const std::string& path, const Params& param)
{
  push(xml, path);
  write(xml, "version", 2);
  write(xml, "SourceType", name);
  write(xml, "j_decay", param.j_decay);
  write(xml, "t_srce", param.t_srce);
  xml << param.link_smearing.xml;
  xml << param.displacement.xml;
  pop(xml);
}

namespace {
template <class T> class SourceConst : public QuarkSourceConstruction<T>
{
public:
  explicit SourceConst(const Params& param) : param(param) {}

  T operator()(const GaugeField& links) const override
  {
    WrenIO::cout << "Point source" << std::endl;
    try {
      GaugeField u = links;
      WrenIO::cout << "Link smearing type = " << param.link_smearing.id << std::endl;
      smearLinks(u, param.link_smearing);
      T source = pointSource<T>(param.t_srce);
      displaceQuark(source, u, param.displacement, MINUS);
      return source;
    } catch (const std::string& e) {
      abortRun(name + ": Caught Exception in source construction: " + e);
    }
  }

private:
  const Params param;
};

template <class T> QuarkSourceConstruction<T>* create(XMLReader& xml, const std::string& path)
{
  Params param;
  read(xml, path, param);
  return new SourceConst<T>(param);
}

bool registerSources()
{
  return registerFor<LatticePropagator, LatticeStaggeredPropagator>(
      []<class T>() { return registerKind<QuarkSourceConstructionFactory<T>, create<T>>(name); });
}
} // namespace

const std::string name = "POINT_SOURCE";
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {LinkSmearingEnv::registerAll, QuarkDisplacementEnv::registerAll, registerSources});
}
} // namespace Kestrel::PointQuarkSourceConstEnv
