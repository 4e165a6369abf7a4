/*
 * Combines one forward quark propagator with a list of sequential backward propagators, and leaves
 * the sums over link paths to BlockOutput. The parameters describe themselves through members(),
 * which serves both to read the input and to echo it into the output. func() writes the head of
 * the log, fetches the gauge field and the forward propagator once, then calls blocksOf() for each
 * backward entry. blocksOf() reads that entry's propagator and sequential source, writes two small
 * tests, and starts the kernel. The XML groups are opened and closed by hand, so the order of the
 * calls fixes the layout of the output.
 */
#include "meas/inline/hadron/inline_building_blocks_w.h"

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "io/decay_axis.h"
#include "meas/inline/hadron/building_blocks_frame.h"
#include "meas/inline/hadron/link_path_inputs.h"
#include "meas/seqsource/source_and_sink.h"

namespace Kestrel {
namespace {
struct BackwardEntry : BlockCurrent
{
  std::string BkwdPropId, BkwdPropG5Format;

  void members(Members& m)
  {
    m.required("BkwdPropId", BkwdPropId);
    m.required("BkwdPropG5Format", BkwdPropG5Format);
    BlockCurrent::members(m);
  }

  // Gamma(15) is gamma_5 and Gamma(0) the unit matrix. "G5_B" multiplies on the left only, "B_G5"
  // on the right only, "G5_B_G5" on both sides; with another string both factors are Gamma(0) and
  // B keeps its value.
  LatticePropagator formatted(const LatticePropagator& B) const
  {
    const bool both = BkwdPropG5Format == "G5_B_G5";
    // The || binds tighter than the ?:, so each argument reads (both || match) ? 15 : 0.
    return Gamma(both || BkwdPropG5Format == "G5_B" ? 15 : 0) * B * Gamma(both || BkwdPropG5Format == "B_G5" ? 15 : 0);
  }
};

struct InlineBuildingBlocksParams : BlockParams
{
  struct BB_out_t : BlockIds
  {
    multi1d<BackwardEntry> BkwdProps;

    void members(Members& m)
    {
      BlockIds::members(m);
      m.required("BkwdProps", BkwdProps);
    }
  } bb;

  void members(Members& m)
  {
    m.group("Param", [&] { param.members(m, InlineBuildingBlocksEnv::name, {.use_sink_offset = 2, .translate = 5}); });
    m.required("BuildingBlocks", bb);
    m.echo("xml_file", xml_file);

    // The echo of the input runs through here too and must stop at this point. The pattern checks
    // take the whole parameter set, so they have to follow both groups.
    if (!m.reading()) return;
    files.writes("OutFileName", bb.OutFileName, Content::LOG);
    for (const BackwardEntry& entry : bb.BkwdProps) checkBlockPattern(*this, entry);
  }
};

class InlineBuildingBlocks : public InlineMeasurement<InlineBuildingBlocksParams>
{
public:
  static constexpr MeasurementKind kind{.name = "BUILDING_BLOCKS",
                                        .group = "ExampleBuildingBlocks",
                                        .readError = "InlineBuildingBlocksParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  // What all backward entries share. F is a reference and owns nothing, so the stored propagator
  // has to outlive the loop.
  struct Forward
  {
    const LatticePropagator& F;
    multi1d<int> t_srce;
    int t_source, j_decay;
  };

  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    pushGroup(xml_out, update_no);
    printTitleAndVolume(kind.group);
    BlockLog log(params.bb);
    // The head of the log lists every entry before any work begins, so it shows the full plan even
    // if a later entry fails.
    for (const BackwardEntry& entry : params.bb.BkwdProps) {
      log.setting("Backward Propagator", entry.BkwdPropId);
      log.setting("Backward Propagator Gamma5 Format", entry.BkwdPropG5Format);
      log.settings(entry);
      log.line("");
    }
    log.endHead(params.param, params.bb, true);
    proginfo(xml_out);
    writeOutputVersion(xml_out, 2);

    log.line("Attempt to initialize the gauge field");
    // Buffered, because the field is needed before "Input" is written, while its description
    // follows as "Config_info".
    XMLBufferWriter gauge_xml;
    const GaugeField& stored = gaugeField(params.bb.GaugeId, gauge_xml);
    WrenIO::cout << "cfs=XX" << params.param.cfs.xml << "XX" << std::endl;
    // The plaquettes and the kernel both take these links of the fermion state, not the stored
    // field.
    const GaugeField u = linksOfState(kind.name, params.param.cfs, stored);
    write(xml_out, "Input", params);
    write(xml_out, "Config_info", gauge_xml);
    writeBlockPlaquettes(xml_out, log, u);

    const Forward forward = guard(": forward prop: error message: ", [&] {
      PropSourceConst_t source;
      // Fills source as well, so it must come before the return, which takes the site, the slice
      // and the decay direction from it.
      const LatticePropagator& F = readBlockForward(xml_out, log, params.bb.FrwdPropId, source);
      return Forward{F, checkedTSrce(source), source.t_source, checkedDecayDir(source.j_decay)};
    });

    push(xml_out, "SequentialSource");
    for (int loop = 0; loop < params.bb.BkwdProps.size(); ++loop) {
      push(xml_out, "elem");
      write(xml_out, "loop_ctr", loop);
      log.line("Loop = ", loop);
      WrenIO::cout << "Loop = " << loop << std::endl;
      const double seconds = blocksOf(xml_out, log, params.bb.BkwdProps[loop], forward, u);
      log.line("finished calculating building blocks for loop = ", loop);
      WrenIO::cout << "finished calculating building blocks for loop = " << loop << "  time= " << seconds << " secs"
                   << std::endl;
      pop(xml_out);
    }
    pop(xml_out);
    // Closes the group that pushGroup opened; the pop before it closed "SequentialSource".
    pop(xml_out);
    log.finish(kind.name);
  }

  // Returns the seconds of the kernel.
  double blocksOf(XMLWriter& xml_out, BlockLog& log, const BackwardEntry& entry, const Forward& forward,
                  const GaugeField& u) const
  {
    SeqSource_t sink;
    // The kernel takes an array of backward propagators; here it has one element.
    multi1d<LatticePropagator> B(1);
    // readBackward also fills sink, on which all the steps below depend.
    guard(": backward prop: error message: ", [&] { B[0] = entry.formatted(readBackward(xml_out, log, entry, sink)); });

    const int g = entry.GammaInsertion;
    checkBlockGamma("InlineBuildingBlocks", g);
    WrenIO::cout << "Seqsource name  = " << sink.seqsrc.id << std::endl;
    WrenIO::cout << "Gamma insertion = " << g << std::endl;
    WrenIO::cout << "Flavor          = " << entry.Flavor << std::endl;
    // Written twice: directly in the loop element without the source site, and in "LoopBackTest"
    // with it.
    const auto describe = [&](bool withSite) {
      write(xml_out, "seq_src", sink.seqsrc.id);
      write(xml_out, "gamma_insertion", g);
      write(xml_out, "flavor", entry.Flavor);
      if (withSite) write(xml_out, "t_srce", forward.t_srce);
      write(xml_out, "t_source", forward.t_source);
      write(xml_out, "t_sink", sink.t_sink);
      write(xml_out, "sink_mom", sink.sink_mom);
    };
    describe(false);

    // Without use_sink_offset the offset is that of a default SeqSource_t, whatever momentum was
    // read.
    const multi1d<int> mom_offset = params.param.use_sink_offset ? sink.sink_mom : SeqSource_t().sink_mom;
    const BlockOutput output(kind.name, params, entry, forward.t_srce, mom_offset, forward.j_decay);

    push(xml_out, "LoopBackTest");
    describe(true);
    // B is traced over colour, then its adjoint times Gamma(g) over spin, which leaves one complex
    // number at the source site.
    write(xml_out, "source_value", valueAtSite(trace(adj(traceColor(B[0])) * Gamma(g)), forward.t_srce));
    pop(xml_out);

    push(xml_out, "DiagnosticTest");
    write(xml_out, "GammaInsertion", g);
    // Gamma(8) is the gamma matrix of the fourth direction. Each n gives one sum per slice of
    // tr(B^+ Gamma(n) F Gamma(g)), such as "formFactor_G8"; no links enter.
    for (const int n : {0, 8, 15})
      write(xml_out, "formFactor_G" + std::to_string(n),
            sumMulti(localInnerProduct(B[0], Gamma(n) * forward.F * Gamma(g)), output.slices()));
    pop(xml_out);

    return output.compute(log, B, forward.F, u, forward.t_source, sink);
  }

  static const LatticePropagator& readBackward(XMLWriter& xml_out, BlockLog& log, const BackwardEntry& entry,
                                               SeqSource_t& sink)
  {
    WrenIO::cout << "Attempt to parse backward propagator" << std::endl;
    log.line("parsing backward u propagator ", entry.BkwdPropId, " ... ");
    StoredQuark B(entry.BkwdPropId);
    // The record must hold a sequential source under this path, so an ordinary forward propagator
    // does not fit here.
    read(B.record_xml, "/SequentialProp/SeqSource", sink);
    checkedSinkMom(sink.sink_mom);

    push(xml_out, "BackwardProp");
    write(xml_out, "BkwdPropId", entry.BkwdPropId);
    write(xml_out, "BkwdPropG5Format", entry.BkwdPropG5Format);
    write(xml_out, "SequentialSourceType", sink.seqsrc.id);
    writeChecks(xml_out, "BkwdProp", B, log, "backward u propagator");
    pop(xml_out);
    WrenIO::cout << "Backward propagator successfully parse" << std::endl;
    log.line("finished reading backward u propagator ", entry.BkwdPropId, " ... ");
    return B.data;
  }
};
} // namespace

const std::string InlineBuildingBlocksEnv::name = InlineBuildingBlocks::kind.name;
// The fermion states are registered along with the measurement, since linksOfState() needs the one
// that the input names.
bool InlineBuildingBlocksEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {CreateFermStateEnv::registerAll, registerMeasurement<InlineBuildingBlocks>});
}
} // namespace Kestrel
