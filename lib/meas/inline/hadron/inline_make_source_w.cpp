#include "meas/inline/hadron/inline_make_source_w.h"

#include "handle.h"
#include "io/qprop_io.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/inline_measurement.h"
#include "meas/sources/quark_source_construction.h"
#include "meas/sources/source_const_aggregate.h"

namespace Kestrel {
namespace {
struct InlineMakeSourceParams : InlineParams
{
  PropSourceConst_t param;
  std::string gauge_id, source_id;

  void members(Members& m)
  {
    m.required("Param", param);
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("source_id", source_id);
    });
  }
};

class InlineMakeSource : public InlineMeasurement<InlineMakeSourceParams>
{
public:
  static constexpr MeasurementKind kind{.name = "MAKE_SOURCE",
                                        .group = "make_source",
                                        .readError = "InlineMakeSourceParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.gauge_id, gauge_xml, ": error extracting gauge field: ");

    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << ": propagator source constructor" << std::endl;
    proginfo(xml_out);
    Seed ran_seed; // from which random sources start
    RNG::savern(ran_seed);
    write(xml_out, "RNG", ran_seed);
    write(xml_out, "Input", params);
    write(xml_out, "Config_info", gauge_xml);
    MesPlq(xml_out, "Observables", u);

    LatticePropagator quark_source = guard(": Caught Exception creating source: ", [&] {
      using Construction = QuarkSourceConstruction<LatticePropagator>;
      const GroupXML_t& source = params.param.source;
      WrenIO::cout << "Source = " << source.id << std::endl;
      const Handle<Construction> construct(createFromGroup<QuarkSourceConstructionFactory<LatticePropagator>>(source));
      return (*construct)(u);
    });
    writeSliceNorms(xml_out, "Source_correlator", "source_corr", quark_source, tDir());

    const auto store = [&] {
      WrenIO::cout << "Attempt to update source" << std::endl;
      XMLBufferWriter record_xml;
      write(record_xml, "MakeSource", MakeSourceProp_t{params.param, gauge_xml.printCurrentContext()});
      storeObject(params.source_id, std::move(quark_source), "make_source", record_xml);
      WrenIO::cout << "Source successfully update" << std::endl;
    };
    guard(": error message: ", store, ": dynamic cast error");
    pop(xml_out);
  }
};
} // namespace

const std::string InlineMakeSourceEnv::name = InlineMakeSource::kind.name;
bool InlineMakeSourceEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {QuarkSourceConstructionEnv::registerAll, registerMeasurement<InlineMakeSource>});
}
} // namespace Kestrel
