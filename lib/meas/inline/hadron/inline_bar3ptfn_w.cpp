/*
 * Computes form factors from one forward propagator and a list of sequential propagators, and
 * writes them to a single binary file. func() loads the gauge field and the forward propagator
 * once, then calls formFactors() for each entry of the input list. Each call loads a sequential
 * propagator, reads the sink from its record, and returns a filled record. The records gather in a
 * Bar3ptfn_t in memory, and the write() functions put it into the file at the end, while checks
 * and headers go to the XML output on the way.
 */
#include "meas/inline/hadron/inline_bar3ptfn_w.h"

#include "io/decay_axis.h"
#include "meas/hadron/formfac_w.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/hadron/stored_quark.h"
#include "meas/inline/output_head.h"
#include "meas/seqsource/source_and_sink.h"

namespace Kestrel {
namespace {
struct InlineBar3ptfnParams : InlineParams
{
  struct Param_t
  {
    int mom2_max = 0;
    int j_decay = tDir(); // in the input from version 7, and never in the echo

    void members(Members& m)
    {
      // Writing keeps this 6, which is why the echo leaves out j_decay. Input of version 6 leaves
      // j_decay at tDir().
      int version = 6;
      m.required("version", version);
      if (version != 6 && version != 7)
        abortRun("Input parameter version " + std::to_string(version) + " unsupported.");
      if (version == 7) m.required("j_decay", j_decay);
      m.required("mom2_max", mom2_max);
      // The check covers the default as well as a value that was read.
      checkedDecayDir(j_decay);
    }
  } param;

  struct SeqProp_t
  {
    std::string seqprop_id;
    int gamma_insertion = 0;

    void members(Members& m)
    {
      m.required("seqprop_id", seqprop_id);
      m.required("gamma_insertion", gamma_insertion);
      checkedGammaInsertion(gamma_insertion);
    }
  };

  std::string gauge_id, prop_id, bar3ptfn_file;
  multi1d<SeqProp_t> seqprops;

  void members(Members& m)
  {
    m.required("Param", param);
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("prop_id", prop_id);
      m.required("seqprops", seqprops);
      m.required("bar3ptfn_file", bar3ptfn_file);
    });
    // Only reading announces the output file; writing the echo runs through the same function and
    // must not do it again.
    if (m.reading()) files.writes("bar3ptfn_file", bar3ptfn_file);
  }
};

// --- The file ---

struct FormFac_sequential_source_t
{
  std::string seqsrc_type;
  int t_source, t_sink;
  multi1d<int> sink_mom;
  int gamma_insertion;
  FormFac_insertions_t insertions;
};

struct FormFac_Wilson_3Pt_fn_measurements_t
{
  int version = 4;
  multi1d<FormFac_sequential_source_t> seqsrcs;
};

struct Output_version_t
{
  int out_version = 11;
};

struct Bar3ptfn_t
{
  Output_version_t output_version;
  InlineBar3ptfnParams::Param_t param;
  FormFac_Wilson_3Pt_fn_measurements_t measurements;
};

// The order of these calls is the layout of a record in the file. The values carry no names there,
// so a change of order breaks every reader.
void write(BinaryWriter& bin, const FormFac_sequential_source_t& record)
{
  write(bin, record.seqsrc_type);
  write(bin, record.t_source);
  write(bin, record.t_sink);
  // The write() functions in this unnamed namespace hide those of Kestrel from ordinary
  // unqualified lookup, so the call for an array names the namespace.
  Kestrel::write(bin, record.sink_mom);
  write(bin, record.gamma_insertion);
  write(bin, record.insertions);
}

// The layout is not quite that of the struct: the size of the lattice stands between the
// parameters and the version of the measurements.
void write(BinaryWriter& bin, const Bar3ptfn_t& record)
{
  write(bin, record.output_version.out_version);
  write(bin, record.param.mom2_max);
  write(bin, record.param.j_decay);
  Kestrel::write(bin, Layout::lattSize());
  write(bin, record.measurements.version);
  Kestrel::write(bin, record.measurements.seqsrcs);
}

// --- The measurement ---

class InlineBar3ptfn : public InlineMeasurement<InlineBar3ptfnParams>
{
public:
  static constexpr MeasurementKind kind{.name = "BAR3PTFN",
                                        .group = "bar3ptfn",
                                        .readError = "InlineBar3ptfnParams: Caught Exception reading XML: ",
                                        .ownFile = false};
  using InlineMeasurement::InlineMeasurement;

private:
  // What each sequential propagator is combined with. The quark is held by reference, not copied.
  struct Forward
  {
    const LatticePropagator& quark;
    multi1d<int> t_srce;
    int t_source;
  };

  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.gauge_id, gauge_xml);

    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << ": Baryon form factors for Wilson fermions" << std::endl;
    // Takes the default version and a copy of the parameters; the measurements start out empty and
    // are filled in the loop.
    Bar3ptfn_t bar3pt{{}, params.param, {}};
    writeHead(xml_out, params, u, gauge_xml, bar3pt.output_version.out_version);

    WrenIO::cout << "Attempt to parse forward propagator" << std::endl;
    const Forward forward = guard(": error message: ", [&] { return readForward(xml_out); });
    WrenIO::cout << "Forward propagator successfully parsed" << std::endl;
    writeSliceNorms(xml_out, "Forward_prop_correlator", "forward_prop_corr", forward.quark, params.param.j_decay);

    // Sized before the loop, which assigns by index, so the records keep the order of the input
    // list. An empty list still gives a file, with no records.
    bar3pt.measurements.seqsrcs.resize(params.seqprops.size());
    push(xml_out, "Wilson_3Pt_fn_measurements");
    push(xml_out, "Sequential_source");
    for (int i = 0; i < params.seqprops.size(); ++i) {
      push(xml_out, "elem");
      write(xml_out, "seq_src_ctr", i);
      bar3pt.measurements.seqsrcs[i] = formFactors(xml_out, u, forward, params.seqprops[i]);
      pop(xml_out);
    }
    // Closes "Sequential_source", "Wilson_3Pt_fn_measurements" and the group from pushGroup(), in
    // that order.
    pop(xml_out);
    pop(xml_out);
    pop(xml_out);

    // The writer is created only after the last form factor, so an exception on the way writes no
    // partial result through it.
    BinaryWriter file(params.bar3ptfn_file);
    write(file, bar3pt);
    file.finish(kind.name);
  }

  // Reads the header of the propagator and that of its source, and takes the origin and the source
  // slice from the latter. checkedSlice() tests that slice against the decay direction of the
  // input.
  Forward readForward(XMLWriter& xml_out) const
  {
    StoredQuark quark(params.prop_id);
    quark.header<KestrelProp_t>("/Propagator/ForwardProp");
    const auto source = quark.header<PropSourceConst_t>("/Propagator/PropSource");
    quark.writeDocuments(xml_out, "Propagator_file_info", "Propagator_record_info");
    return {quark.data, checkedTSrce(source), checkedSlice("t_source", source.t_source, params.param.j_decay)};
  }

  FormFac_sequential_source_t formFactors(XMLWriter& xml_out, const GaugeField& u, const Forward& forward,
                                          const InlineBar3ptfnParams::SeqProp_t& entry) const
  {
    WrenIO::cout << "Attempt to parse sequential propagator" << std::endl;
    SeqSource_t sink;
    // The return type is spelled out because a lambda would otherwise return the propagator by
    // value. The sink is filled in as a side effect and is needed after the guard.
    const LatticePropagator& seqprop = guard(": map call failed: ", [&]() -> const LatticePropagator& {
      StoredQuark quark(entry.seqprop_id);
      read(quark.record_xml, "/SequentialProp/SeqSource", sink);
      checkedSinkMom(sink.sink_mom);
      quark.writeDocuments(xml_out, "SequentialProp_file_info", "SequentialProp_record_info");
      return quark.data;
    });
    WrenIO::cout << "Sequential propagator successfully parsed" << std::endl;
    writeSliceNorms(xml_out, "Backward_prop_correlator", "backward_prop_corr", seqprop, tDir());
    WrenIO::cout << "Seqsource name = " << sink.seqsrc.id << std::endl;

    // The insertions are left empty here; FormFac() fills them in below.
    FormFac_sequential_source_t record{sink.seqsrc.id, forward.t_source,      sink.t_sink,
                                       sink.sink_mom,  entry.gamma_insertion, {}};
    write(xml_out, "hadron_type", "HADRON");
    write(xml_out, "seqsrc_type", record.seqsrc_type);
    write(xml_out, "t_source", record.t_source);
    write(xml_out, "t_sink", record.t_sink);
    write(xml_out, "sink_mom", record.sink_mom);
    write(xml_out, "gamma_insertion", record.gamma_insertion);

    // The phases are made anew for each entry, because the sink momentum belongs to the sequential
    // propagator, while the origin comes from the forward source.
    const SftMom phases(params.param.mom2_max, forward.t_srce, sink.sink_mom, false, params.param.j_decay);
    FormFac(record.insertions, u, forward.quark, seqprop, entry.gamma_insertion, phases, forward.t_source);
    return record;
  }
};
} // namespace

const std::string InlineBar3ptfnEnv::name = InlineBar3ptfn::kind.name;
bool InlineBar3ptfnEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineBar3ptfn>});
}
} // namespace Kestrel
