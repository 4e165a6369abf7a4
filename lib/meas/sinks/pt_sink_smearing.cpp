#include "meas/sinks/pt_sink_smearing.h"

#include "io/record_version.h"
#include "meas/sinks/quark_source_sink.h"
#include "meas/smear/link_smearing_aggregate.h"
#include "meas/smear/quark_displacement_aggregate.h"
#include "meas/smear/quark_fields.h"
#include "registration.h"

namespace Kestrel::PointQuarkSinkSmearingEnv {
void read(XMLReader& xml, const std::string& path, Params& param)
{
  XMLReader group(xml, path);
  int version;
  read(group, "version", version);
  if (version != 1 && version != 2) abortUnsupportedVersion("Params:", version);
  param.displacement = QuarkDisplacementEnv::reader(group, version);
  param.link_smearing = LinkSmearingEnv::reader(group);
}

void write(XMLWriter& xml, const std::string& path, const Params& param)
{
  push(xml, path);
  write(xml, "version", 2);
  write(xml, "SinkType", name);
  xml << param.link_smearing.xml;
  xml << param.displacement.xml;
  pop(xml);
}

namespace {
template <class T> class SinkSmear : public QuarkSourceSink<T>
{
public:
  SinkSmear(const Params& param, const GaugeField& u) : param(param), smeared_u(u)
  {
    smearLinks(smeared_u, param.link_smearing);
  }

  void operator()(T& quark) const override
  {
    if (!std::is_same_v<T, LatticeFermion>) WrenIO::cout << "Point sink" << std::endl;
    try {
      displaceQuark(quark, smeared_u, param.displacement, PLUS);
    } catch (const std::string& e) {
      abortRun(name + ": Caught Exception in displacement: " + e);
    }
  }

private:
  const Params param;
  GaugeField smeared_u;
};

template <class T> QuarkSourceSink<T>* create(XMLReader& xml, const std::string& path, const GaugeField& u)
{
  Params param;
  read(xml, path, param);
  return new SinkSmear<T>(param, u);
}

bool registerSinks()
{
  return registerFor<LatticePropagator, LatticeStaggeredPropagator, LatticeFermion>(
      []<class T>() { return registerKind<QuarkSourceSinkFactory<T>, create<T>>(name); });
}
} // namespace

const std::string name = "POINT_SINK";
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {LinkSmearingEnv::registerAll, QuarkDisplacementEnv::registerAll, registerSinks});
}
} // namespace Kestrel::PointQuarkSinkSmearingEnv
