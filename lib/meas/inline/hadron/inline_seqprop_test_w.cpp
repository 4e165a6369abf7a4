/*
 * Checks a sequential propagator against its hadron by computing one number in two ways. func
 * loads the gauge field, the sink-smeared forward propagators and the sequential propagator with
 * its record, and writes slice norms of both kinds. It then smears the sequential propagator with
 * the source smearing from the input, ties it back to one complex value, and builds the second
 * value from the forward propagators. writeLoopBack reports both and their difference; no
 * threshold is applied, so judging the result is left to whoever reads the output.
 */
#include "meas/inline/hadron/inline_seqprop_test_w.h"

#include "io/decay_axis.h"
#include "meas/ends/quark_source_sink.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/hadron/sequential_inputs.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/inline_measurement.h"
#include "meas/seqsource/seqsource_aggregate_w.h"
#include "meas/seqsource/source_and_sink.h"
#include "meas/sources/source_smearing_aggregate.h"

namespace Kestrel {
namespace {
struct Params : InlineParams
{
  PropSourceSmear_t source_header;
  std::string gauge_id, seqprop_id;
  multi1d<std::string> sink_ids;
  int gamma_insertion = 0;

  void members(Members& m)
  {
    m.required("PropSourceSmear", source_header);
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("sink_ids", sink_ids);
      m.required("seqprop_id", seqprop_id);
      m.required("gamma_insertion", gamma_insertion);
    });
    // Checked while the input is read, before func loads a propagator; both contractions below
    // take this same number.
    checkedGammaInsertion(gamma_insertion);
  }
};

class InlineSeqPropTest : public InlineMeasurement<Params>
{
public:
  static constexpr MeasurementKind kind{
      .name = "SEQPROP_TEST", .group = "SeqPropTest", .readError = "Params: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << ": sequential propagator sequential test" << std::endl;
    proginfo(xml_out);
    write(xml_out, "Input", params);

    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.gauge_id, gauge_xml, ": error extracting gauge field: ");
    write(xml_out, "Config_info", gauge_xml);
    writeOutputVersion(xml_out, 1);
    MesPlq(xml_out, "Observables", u);

    if (params.sink_ids.size() == 0) fail(": sanity error: sink_ids is empty");
    // The record is looked up under /SinkSmear, so each id has to name a propagator whose sink is
    // already smeared.
    const auto sinkRecord = [](StoredQuark& quark) { return quark.header<ForwardProp_t>("/SinkSmear"); };
    const ForwardQuarks forward = guard(": error extracting forward props: ",
                                        [&] { return ForwardQuarks(xml_out, params.sink_ids, sinkRecord); });
    WrenIO::cout << "Forward propagators successfully read and parsed" << std::endl;

    SequentialProp_t header;
    // The lambda returns by value, so seqprop is a local copy: the smearing further down works in
    // place and leaves the stored propagator as it was.
    LatticePropagator seqprop = guard(": error extracting seqprop: ", [&] {
      StoredQuark quark(params.seqprop_id);
      write(xml_out, "Seqprop_info", quark.record_xml);
      read(quark.record_xml, "/SequentialProp", header);
      // The axis comes from the stored record and is used for both sets of norms, hence the check
      // before anything is summed per slice.
      checkedDecayDir(header.seq_source.j_decay);
      return quark.data;
    });
    WrenIO::cout << "Sequential propagator successfully read and parsed" << std::endl;

    const int j_decay = header.seq_source.j_decay;
    forward.writeNorms(xml_out, j_decay);
    writeSliceNorms(xml_out, "Seqprop_correlator", "seqprop_corr", seqprop, j_decay);

    guard(": Caught Exception in sink: ", [&] {
      const GroupXML_t& source = params.source_header.source;
      WrenIO::cout << "Source smearing = " << source.id << std::endl;
      const Handle smear(createFromGroup<QuarkSourceSinkFactory<LatticePropagator>>(source, u));
      (*smear)(seqprop);

      // The hadron is rebuilt from the sequential record, not from the input, so both values
      // belong to the source that the record describes. tieBack needs the smeared seqprop, so the
      // smearing has to come first.
      const auto hadron = createSeqSource(header.seq_source);
      const Complex source_value = hadron->tieBack(u, header, seqprop, params.gamma_insertion);
      const Complex twopt_sink = hadron->twoPtSink(u, forward.headers, forward.props, params.gamma_insertion);
      writeLoopBack(xml_out, header, source_value, twopt_sink);
    });
    pop(xml_out);
  }

  void writeLoopBack(XMLWriter& xml_out, const SequentialProp_t& header, const Complex& source_value,
                     const Complex& twopt_sink) const
  {
    const PropSourceConst_t& source = header.forward_props[0].prop_source;
    const Complex diff = source_value - twopt_sink;
    push(xml_out, "LoopBackTest");
    write(xml_out, "seq_src", header.seq_source.seqsrc.id);
    write(xml_out, "gamma_insertion", params.gamma_insertion);
    write(xml_out, "j_decay", source.j_decay);
    write(xml_out, "t_srce", source.getTSrce());
    write(xml_out, "t_source", source.t_source);
    write(xml_out, "t_sink", header.seq_source.t_sink);
    write(xml_out, "sink_mom", header.seq_source.sink_mom);
    write(xml_out, "source_value", source_value);
    write(xml_out, "twopt_sink", twopt_sink);
    write(xml_out, "diff", diff);
    // With source_value 3+4i and twopt_sink 3+3i, diff is i and the three norms are 25, 18 and 1;
    // full agreement gives a norm2_diff of 0, up to rounding.
    write(xml_out, "norm2_source_value", localNorm2(source_value));
    write(xml_out, "norm2_twopt_sink", localNorm2(twopt_sink));
    write(xml_out, "norm2_diff", localNorm2(diff));
    pop(xml_out);
  }
};
} // namespace

const std::string InlineSeqPropTestEnv::name = InlineSeqPropTest::kind.name;
bool InlineSeqPropTestEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {QuarkSourceSmearingEnv::registerAll, HadronSeqSourceEnv::registerAll,
                                   registerMeasurement<InlineSeqPropTest>});
}
} // namespace Kestrel
