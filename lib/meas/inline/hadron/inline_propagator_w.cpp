#include "meas/inline/hadron/inline_propagator_w.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "fermact.h"
#include "io/qprop_io.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
namespace {
struct InlinePropagatorParams : InlineParams
{
  KestrelProp_t param;
  std::string stateInfo; // for actions whose state has parameters of its own: the element "StateInfo"
  struct NamedObject_t
  {
    std::string gauge_id, source_id, prop_id;

    void members(Members& m)
    {
      m.required("gauge_id", gauge_id);
      m.required("source_id", source_id);
      m.required("prop_id", prop_id);
    }
  } named_obj;
};

std::string readStateInfo(XMLReader& entry)
{
  if (entry.count("Param/StateInfo") != 1) {
    XMLBufferWriter empty;
    push(empty, "StateInfo");
    pop(empty);
    return empty.printCurrentContext();
  }
  XMLReader group(entry, "Param/StateInfo");
  std::ostringstream text;
  group.print(text);
  return text.str();
}

void read(XMLReader& xml, const std::string& path, InlinePropagatorParams& params)
{
  XMLReader entry(xml, path);
  read(entry, "Param", params.param);
  params.stateInfo = readStateInfo(entry);
  read(entry, "NamedObject", params.named_obj);
}

void write(XMLWriter& xml, const std::string& path, const InlinePropagatorParams& params)
{
  push(xml, path);
  write(xml, "Param", params.param);
  xml << params.stateInfo;
  write(xml, "NamedObject", params.named_obj);
  pop(xml);
}

// What the record of a source says: where in time it lies, and how the record of its propagator reads.
struct SourceHeader
{
  int t_source, j_decay;
  XMLBufferWriter prop_record;
};

void readSourceHeader(XMLReader& record_xml, const KestrelProp_t& prop, SourceHeader& header)
{
  if (record_xml.count("/MakeSource") > 0) {
    MakeSourceProp_t made;
    read(record_xml, "/MakeSource", made);
    header.t_source = made.prop_source.t_source;
    header.j_decay = made.prop_source.j_decay;
    write(header.prop_record, "Propagator", Propagator_t{prop, made.prop_source, made.config_info});
  } else if (record_xml.count("/SequentialSource") > 0) {
    SequentialSource_t made;
    read(record_xml, "/SequentialSource", made);
    header.t_source = made.seq_source.t_sink;
    header.j_decay = made.seq_source.j_decay;
    write(header.prop_record, "SequentialProp",
          SequentialProp_t{prop, made.seq_source_sink_smear, made.seq_source, made.forward_props, made.config_info});
  } else
    throw std::string("No appropriate header found");
}

class InlinePropagator : public InlineMeasurement<InlinePropagatorParams>
{
public:
  static constexpr MeasurementKind kind{.name = "PROPAGATOR",
                                        .group = "propagator",
                                        .readError = "InlinePropagatorParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.named_obj.gauge_id, gauge_xml);

    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << ": propagator calculation" << std::endl;
    proginfo(xml_out);
    write(xml_out, "Input", params);
    write(xml_out, "Config_info", gauge_xml);
    writeOutputVersion(xml_out, 1);
    MesPlq(xml_out, "Observables", u);

    WrenIO::cout << "Snarf the source from a named buffer" << std::endl;
    SourceHeader source;
    const LatticePropagator& quark_source = readSource(xml_out, source);
    WrenIO::cout << "Source successfully read and parsed" << std::endl;
    writeSliceNorms(xml_out, "Source_correlator", "source_corr", quark_source, tDir());

    // The action solves into the stored field. A taken id ends the run here, before any work.
    const std::string& prop_id = params.named_obj.prop_id;
    LatticePropagator& quark_propagator = guard(": error creating prop: ", [&]() -> LatticePropagator& {
      TheNamedObjMap::Instance().create<LatticePropagator>(prop_id);
      return TheNamedObjMap::Instance().getData<LatticePropagator>(prop_id);
    });
    const int ncg_had = solve(quark_propagator, xml_out, quark_source, source, u);

    push(xml_out, "Relaxation_Iterations");
    write(xml_out, "ncg_had", ncg_had);
    pop(xml_out);
    writeSliceNorms(xml_out, "Prop_correlator", "prop_corr", quark_propagator, tDir());

    guard(": error extracting prop_header: ", [&] {
      WrenIO::cout << "Start writing propagator info" << std::endl;
      setObjectXML(prop_id, "propagator", source.prop_record);
      WrenIO::cout << "Propagator successfully updated" << std::endl;
    });
    pop(xml_out);
  }

  const LatticePropagator& readSource(XMLWriter& xml_out, SourceHeader& source) const
  {
    return guard(": error extracting source_header: ", [&]() -> const LatticePropagator& {
      const auto& store = TheNamedObjMap::Instance();
      const auto& quark_source = store.getData<LatticePropagator>(params.named_obj.source_id);
      XMLReader file_xml, record_xml;
      store.get(params.named_obj.source_id).getFileXML(file_xml);
      store.get(params.named_obj.source_id).getRecordXML(record_xml);
      readSourceHeader(record_xml, params.param, source);
      write(xml_out, "Source_file_info", file_xml);
      write(xml_out, "Source_record_info", record_xml);
      return quark_source;
    });
  }

  // Returns the number of iterations.
  int solve(LatticePropagator& quark_propagator, XMLWriter& xml_out, const LatticePropagator& quark_source,
            const SourceHeader& source, const GaugeField& u) const
  {
    const auto& [quarkSpinType, fermact, obsvP, invParam] = params.param;
    WrenIO::cout << "FermAct = " << fermact.id << std::endl;
    int ncg_had = 0;
    try {
      WrenIO::cout << "Try the various factories" << std::endl;
      const Handle<FermionAction<LatticeFermion>> S_f(createFromGroup<FermionActionFactory>(fermact));
      std::istringstream text(params.stateInfo);
      XMLReader state_xml(text);
      const Handle<FermState<LatticeFermion>> state(S_f->createState(u, state_xml, "/StateInfo"));
      WrenIO::cout << "Suitable factory found: compute the quark prop" << std::endl;
      StopWatch watch;
      watch.start();
      S_f->quarkProp(quark_propagator, xml_out, quark_source, source.t_source, source.j_decay, state, invParam,
                     quarkSpinType, obsvP, ncg_had);
      watch.stop();
      WrenIO::cout << "Propagator computed: time= " << watch.getTimeInSeconds() << " secs" << std::endl;
    } catch (const std::string& e) {
      WrenIO::cout << kind.name << ": caught exception around quarkprop: " << e << std::endl;
      abortRun("Error: no fermact found");
    }
    return ncg_had;
  }
};
} // namespace

const std::string InlinePropagatorEnv::name = InlinePropagator::kind.name;
bool InlinePropagatorEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {WilsonTypeFermActsEnv::registerAll, registerMeasurement<InlinePropagator>});
}
} // namespace Kestrel
