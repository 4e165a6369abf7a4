/*
 * Smears a gauge field and keeps the result as a new named object. The parameters hold the
 * smearing as an XML group, which a factory turns into an object, and the ids of the field to read
 * and of the one to create. The plaquette goes into the output before and after the smearing, so
 * that the two fields can be compared there.
 */
#include "meas/inline/smear/inline_link_smear.h"

#include "handle.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/inline_measurement.h"
#include "meas/smear/link_smearing_aggregate.h"
#include "util/gauge/unit_check.h"

namespace Kestrel {
namespace {
struct LinkSmearParams : InlineParams
{
  GroupXML_t param;
  std::string gauge_id, linksmear_id;

  void members(Members& m)
  {
    m.kind("Param", "LinkSmearingType", param);
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("linksmear_id", linksmear_id);
    });
  }
};

class InlineLinkSmear : public InlineMeasurement<LinkSmearParams>
{
public:
  static constexpr MeasurementKind kind{.name = "LINK_SMEAR", .group = "linksmear", .ownFile = false};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    const auto& store = TheNamedObjMap::Instance();
    // u is a local copy: the smearing below works in place, and the field stored under gauge_id
    // keeps its links.
    GaugeField u = store.getData<GaugeField>(params.gauge_id);
    XMLBufferWriter gauge_xml;
    store.get(params.gauge_id).getRecordXML(gauge_xml);

    pushGroup(xml_out, update_no);
    write(xml_out, "Input", params);
    write(xml_out, "Config_info", gauge_xml);
    writeOutputVersion(xml_out, 1);
    MesPlq(xml_out, "Observables", u);

    guard(": error creating link smearing: ", [&] {
      WrenIO::cout << "Link smearing type = " << params.param.id << std::endl;
      const Handle<LinkSmearing> smear(createFromGroup<LinkSmearingFactory>(params.param));
      (*smear)(u);
    });
    unitarityCheck(u);
    MesPlq(xml_out, "Link_observables", u);

    // This has to be the last use of u, whose links are moved out. The new object takes over
    // gauge_xml, the record of the field before smearing.
    storeObject(params.linksmear_id, std::move(u), "gauge", gauge_xml);
    pop(xml_out);
  }
};
} // namespace

const std::string InlineLinkSmearEnv::name = InlineLinkSmear::kind.name;
bool InlineLinkSmearEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {LinkSmearingEnv::registerAll, registerMeasurement<InlineLinkSmear>});
}
} // namespace Kestrel
