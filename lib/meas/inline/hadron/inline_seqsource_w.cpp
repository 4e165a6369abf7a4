/*
 * Turns forward propagators into the source for a further inversion and stores it as a named
 * object. func reads the gauge field, the forward propagators and their records, and writes their
 * slice norms before smearedSource changes them in place. The sink time is checked against the
 * extent of the decay axis before the source is built. The result is moved into the store with a
 * record of the sink smearing, the parameters, the forward headers and the gauge configuration.
 */
#include "meas/inline/hadron/inline_seqsource_w.h"

#include "io/decay_axis.h"
#include "meas/ends/quark_source_sink.h"
#include "meas/inline/hadron/sequential_inputs.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/output_head.h"
#include "meas/seqsource/seqsource_aggregate_w.h"
#include "meas/sinks/sink_smearing_aggregate.h"

namespace Kestrel {
namespace {
struct Params : InlineParams
{
  SeqSource_t param;
  PropSinkSmear_t sink_header;
  std::string gauge_id, seqsource_id;
  multi1d<std::string> prop_ids;

  void members(Members& m)
  {
    m.required("Param", param);
    m.required("PropSink", sink_header);
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("prop_ids", prop_ids);
      m.required("seqsource_id", seqsource_id);
    });
  }
};

class InlineSeqSource : public InlineMeasurement<Params>
{
public:
  static constexpr MeasurementKind kind{.name = "SEQSOURCE",
                                        .group = "seqsource",
                                        .readError = "Params: Caught Exception reading XML: ",
                                        .ownFile = false};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.gauge_id, gauge_xml);

    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << ": propagator sequential source constructor" << std::endl;
    writeHead(xml_out, params, u, gauge_xml, 1);

    // Has to come before readForward, which looks at headers[0], as the code after it does.
    if (params.prop_ids.size() == 0) fail(": sanity error: prop_ids is empty");
    ForwardQuarks forward = guard(": map call failed: ", [&] { return readForward(xml_out); });
    WrenIO::cout << "Forward propagator successfully read and parsed" << std::endl;
    const int j_decay = forward.headers[0].prop_source.j_decay;
    forward.writeNorms(xml_out, j_decay);

    const int t_sink = params.param.t_sink;
    // Valid times run from 0 to the extent less one: with 64 slices, 63 passes and 64 or -1
    // aborts. j_decay can be used as an index here because readForward has checked it.
    if (t_sink < 0 || t_sink >= Layout::lattSize()[j_decay])
      abortRun("Sink time coordinate incorrect.\nt_sink = " + std::to_string(t_sink));

    LatticePropagator source = guard(": Caught Exception in sink: ", [&] { return smearedSource(u, forward); });
    writeSliceNorms(xml_out, "SeqSource_correlator", "seqsource_corr", source, j_decay);

    // Kept as one step, so that the guard below covers both building the record and storing the
    // source.
    const auto store = [&] {
      WrenIO::cout << "Attempt to store sequential source" << std::endl;
      XMLBufferWriter record_xml;
      write(record_xml, "SequentialSource",
            SequentialSource_t{params.sink_header, params.param, forward.headers, gauge_xml.printCurrentContext()});
      // The source is moved out, so it must not be read after this; its norms are already written
      // above.
      storeObject(params.seqsource_id, std::move(source), "seqsource", record_xml);
      WrenIO::cout << "Sequential source successfully stored" << std::endl;
    };
    guard(": error storing seqsource: ", store, ": dynamic cast error");
    pop(xml_out);
  }

  // With the records that they will have after the sink's smearing.
  ForwardQuarks readForward(XMLWriter& xml_out) const
  {
    // The ids name propagators whose records sit under /Propagator; the sink part is taken from
    // this measurement's input, the other three parts from the record.
    ForwardQuarks forward(xml_out, params.prop_ids, [&](StoredQuark& quark) {
      const auto made = quark.header<Propagator_t>("/Propagator");
      return ForwardProp_t{params.sink_header, made.forward_prop, made.prop_source, made.config_info};
    });
    checkedDecayDir(forward.headers[0].prop_source.j_decay);
    return forward;
  }

  // All quarks of the hadron get the sink's smearing: the closed lines before they are joined, the open one after.
  LatticePropagator smearedSource(const GaugeField& u, ForwardQuarks& forward) const
  {
    const GroupXML_t& sink = params.sink_header.sink;
    WrenIO::cout << "Sink = " << sink.id << std::endl;
    const Handle smear(createFromGroup<QuarkSourceSinkFactory<LatticePropagator>>(sink, u));
    // Smears forward.props in place, so the caller's propagators stay changed; calling this twice
    // on one ForwardQuarks would smear them twice.
    for (LatticePropagator& quark : forward.props) (*smear)(quark);

    const auto hadron = createSeqSource(params.param);
    StopWatch watch;
    watch.start();
    LatticePropagator source = (*hadron)(u, forward.headers, forward.props);
    watch.stop();
    WrenIO::cout << "Hadron sequential source computed: time= " << watch.getTimeInSeconds() << " secs" << std::endl;

    (*smear)(source);
    return source;
  }
};
} // namespace

const std::string InlineSeqSourceEnv::name = InlineSeqSource::kind.name;
bool InlineSeqSourceEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {QuarkSinkSmearingEnv::registerAll, HadronSeqSourceEnv::registerAll,
                                   registerMeasurement<InlineSeqSource>});
}
} // namespace Kestrel
