#include "meas/inline/hadron/inline_hadspec_w.h"

#include "io/decay_axis.h"
#include "meas/glue/mesplq.h"
#include "meas/hadron/barhqlq_w.h"
#include "meas/hadron/curcor2_w.h"
#include "meas/hadron/mesons2_w.h"
#include "meas/inline/hadron/sink_props.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
namespace {
struct Param_t
{
  bool MesonP, CurrentP, BaryonP; // what to compute; currents are for point sinks only
  bool time_rev;                  // baryons: the mean with those that run backwards in time
  int mom2_max;                   // the largest squared momentum, in integers
  bool avg_equiv_mom;             // the mean over momenta that differ by signs and order

  void members(Members& m)
  {
    m.version(1);
    m.required("MesonP", MesonP);
    m.required("CurrentP", CurrentP);
    m.required("BaryonP", BaryonP);
    m.required("time_rev", time_rev);
    m.required("mom2_max", mom2_max);
    m.required("avg_equiv_mom", avg_equiv_mom);
  }
};

struct Props_t
{
  std::string first_id, second_id;

  void members(Members& m)
  {
    m.required("first_id", first_id);
    m.required("second_id", second_id);
  }
};

struct InlineHadSpecParams : InlineParams
{
  Param_t param;
  std::string gauge_id;
  multi1d<Props_t> sink_pairs;

  void members(Members& m)
  {
    m.required("Param", param);
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("sink_pairs", sink_pairs);
    });
    m.echo("xml_file", xml_file);
  }
};

void writeKinds(XMLWriter& xml, const SinkPropContainer_t& prop, const std::string& number)
{
  WrenIO::cout << "Source_type_" << number << " = " << prop.source_type << std::endl;
  WrenIO::cout << "Sink_type_" << number << " = " << prop.sink_type << std::endl;
  write(xml, "source_type_" + number, prop.source_type);
  write(xml, "source_disp_type_" + number, prop.source_disp_type);
  write(xml, "sink_type_" + number, prop.sink_type);
  write(xml, "sink_disp_type_" + number, prop.sink_disp_type);
}

class InlineHadSpec : public InlineMeasurement<InlineHadSpecParams>
{
public:
  static constexpr MeasurementKind kind{.name = "HADRON_SPECTRUM",
                                        .group = "hadspec",
                                        .readError = "InlineHadSpecParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.gauge_id, gauge_xml);

    pushGroup(xml_out, update_no);
    const multi1d<int>& L = Layout::lattSize();
    WrenIO::cout << " HADSPEC: Spectroscopy for Wilson-like fermions" << std::endl
                 << std::endl
                 << "     Gauge group: SU(" << Nc << ")" << std::endl
                 << "     volume: " << L[0] << " x " << L[1] << " x " << L[2] << " x " << L[3] << std::endl;
    proginfo(xml_out);
    write(xml_out, "Input", params);
    write(xml_out, "Config_info", gauge_xml);
    writeOutputVersion(xml_out, 14);
    MesPlq(xml_out, "Observables", u);

    push(xml_out, "Wilson_hadron_measurements");
    for (const Props_t& pair : params.sink_pairs) {
      push(xml_out, "elem");
      measurePair(xml_out, pair, u);
      pop(xml_out);
    }
    pop(xml_out);
    pop(xml_out);
  }

  void measurePair(XMLWriter& xml_out, const Props_t& ids, const GaugeField& u) const
  {
    const AllSinkProps_t pair = readAllSinks(ids.first_id, ids.second_id,
                                             [this](const auto& step) { return guard(": error message: ", step); });
    const auto& [first, second] = pair;
    const PropSourceConst_t& source = first.forward_prop_header.prop_source;
    const multi1d<int> t_srce = sourceSite(first);
    checkPair(pair);

    // The time axis, the phases' origin and the boundary are the first propagator's.
    const int j_decay = source.j_decay, t0 = sliceOnLattice(source.t_source, j_decay);
    const int bc_spec = entryAlong(first.bc, j_decay);
    const SftMom phases(params.param.mom2_max, t_srce, params.param.avg_equiv_mom, j_decay);

    write(xml_out, "Mass_1", first.mass);
    write(xml_out, "Mass_2", second.mass);
    write(xml_out, "t0", t0);
    push(xml_out, "Forward_prop_headers");
    write(xml_out, "First_forward_prop", first.forward_prop_header);
    write(xml_out, "Second_forward_prop", second.forward_prop_header);
    pop(xml_out);

    const auto& store = TheNamedObjMap::Instance();
    const auto& quark_prop_1 = store.getData<LatticePropagator>(ids.first_id);
    const auto& quark_prop_2 = store.getData<LatticePropagator>(ids.second_id);
    push(xml_out, "Forward_prop_correlator");
    write(xml_out, "forward_prop_corr_1", sumMulti(localNorm2(quark_prop_1), phases.sliceSet()));
    write(xml_out, "forward_prop_corr_2", sumMulti(localNorm2(quark_prop_2), phases.sliceSet()));
    pop(xml_out);

    push(xml_out, "SourceSinkType");
    writeKinds(xml_out, first, "1");
    writeKinds(xml_out, second, "2");
    pop(xml_out);
    const std::string source_name = shortSourceName(first.source_type), sink_name = shortSinkName(first.sink_type);
    const std::string group_prefix = source_name + "_" + sink_name;
    WrenIO::cout << "Source type = " << source_name << std::endl;
    WrenIO::cout << "Sink type = " << sink_name << std::endl;

    const auto& [MesonP, CurrentP, BaryonP, time_rev, mom2_max, avg_equiv_mom] = params.param;
    if (MesonP) mesons2(quark_prop_1, quark_prop_2, phases, t0, xml_out, group_prefix + "_Wilson_Mesons");
    if (CurrentP && sink_name == "Point")
      curcor2(u, quark_prop_1, quark_prop_2, phases, t0, 3, xml_out, source_name + "_Point_Meson_Currents");
    if (BaryonP) // takes the pair the other way round
      barhqlq(quark_prop_2, quark_prop_1, phases, t0, bc_spec, time_rev, xml_out, group_prefix + "_Wilson_Baryons");
  }
};
} // namespace

const std::string InlineHadSpecEnv::name = InlineHadSpec::kind.name;
bool InlineHadSpecEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineHadSpec>});
}
} // namespace Kestrel
