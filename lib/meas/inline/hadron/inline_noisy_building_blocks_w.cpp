/*
 * Computes currents along paths of links with a noisy source in the place of the backward
 * propagator. After the input is read, func turns the gauge field into the links of the fermion
 * state, gets a reference to the forward propagator, copies the noise and hands them to a
 * BlockOutput. The header of the noise has to be read before that output is built, since it sets
 * the decay direction and the slice of the sink. A log runs beside the XML output through these
 * steps.
 */
#include "meas/inline/hadron/inline_noisy_building_blocks_w.h"

#include "io/decay_axis.h"
#include "meas/inline/hadron/building_blocks_frame.h"
#include "meas/inline/hadron/link_path_inputs.h"

#include <limits>

namespace Kestrel {
namespace {
struct InlineNoisyBuildingBlocksParams : BlockParams
{
  struct BB_out_t : BlockIds
  {
    std::string NoisySrcId;
    BlockCurrent current;

    void members(Members& m)
    {
      BlockIds::members(m);
      m.required("NoisySrcId", NoisySrcId);
      current.members(m);
    }
  } bb;

  // Serves both for reading the input and for echoing it, so a tag added here turns up in both.
  void members(Members& m)
  {
    constexpr int never = std::numeric_limits<int>::max();
    m.group("Param",
            [&] { param.members(m, InlineNoisyBuildingBlocksEnv::name, {.use_sink_offset = 4, .translate = never}); });
    m.required("BuildingBlocks", bb);
    m.echo("xml_file", xml_file);
    // The echo stops here, because what follows changes param and registers an output file, which
    // belongs to reading.
    if (!m.reading()) return;
    // Has to come after param.members, which could otherwise overwrite it with a value from the
    // input.
    param.use_sink_offset = false; // noise has no sink
    files.writes("OutFileName", bb.OutFileName, Content::LOG);
    checkBlockPattern(*this, bb.current);
  }
};

class InlineNoisyBuildingBlocks : public InlineMeasurement<InlineNoisyBuildingBlocksParams>
{
public:
  static constexpr MeasurementKind kind{.name = "NOISY_BUILDING_BLOCKS",
                                        .group = "ExampleBuildingBlocks",
                                        .readError = "InlineNoisyBuildingBlocksParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    pushGroup(xml_out, update_no);
    printTitleAndVolume(kind.group);
    BlockLog log(params.bb);
    log.setting("Noisy Source", params.bb.NoisySrcId);
    log.settings(params.bb.current);
    log.endHead(params.param, params.bb, false);
    proginfo(xml_out);
    writeOutputVersion(xml_out, 2);

    log.line("Attempt to initialize the gauge field");
    XMLBufferWriter gauge_xml;
    // The plaquettes and the blocks below use these links and not the stored field.
    const GaugeField u = linksOfState(kind.name, params.param.cfs, gaugeField(params.bb.GaugeId, gauge_xml));
    write(xml_out, "Input", params);
    write(xml_out, "Config_info", gauge_xml);
    writeBlockPlaquettes(xml_out, log, u);

    // The lambda spells out its return type because a deduced one would drop the reference and
    // copy the propagator. The header of the propagator's source goes into a local that is
    // dropped, as direction and slices come from the noise.
    const LatticePropagator& F = guard(": forward prop: error message: ", [&]() -> const LatticePropagator& {
      PropSourceConst_t unused;
      return readBlockForward(xml_out, log, params.bb.FrwdPropId, unused);
    });
    // The computation takes a list of backward fields, and the noise is its one entry.
    multi1d<LatticePropagator> B(1);
    const PropSourceConst_t noise =
        guard(": noisy source: error message: ", [&] { return readNoise(xml_out, log, B[0]); });
    checkBlockGamma("InlineNoisyBuildingBlocks", params.bb.current.GammaInsertion);

    // The noise stands for a hadron at rest on the last slice, which started at the origin.
    SeqSource_t sink;
    sink.seqsrc = noise.source;
    // Slices count from 0, so with 32 of them along j_decay the sink lies on slice 31. The
    // direction can be used as an index here because readNoise has already passed it to
    // checkedDecayDir.
    sink.t_sink = Layout::lattSize()[noise.j_decay] - 1;
    const BlockOutput output(kind.name, params, params.bb.current, toArray({}), sink.sink_mom, noise.j_decay);
    const double seconds = output.compute(log, B, F, u, 0, sink);
    log.line("finished calculating building blocks");
    WrenIO::cout << "finished calculating building blocks, time= " << seconds << " secs" << std::endl;

    pop(xml_out);
    log.finish(kind.name);
  }

  // Returns the header of the noise and fills B on the way. Problems with the record are thrown as
  // a std::string for the guard in func.
  PropSourceConst_t readNoise(XMLWriter& xml_out, BlockLog& log, LatticePropagator& B) const
  {
    WrenIO::cout << "Attempt to parse noisy source" << std::endl;
    log.line("parsing noisy source ", params.bb.NoisySrcId, " ... ");
    StoredQuark noise(params.bb.NoisySrcId);
    // Turns away a record with another root, for example a solution, which starts with
    // "/Propagator".
    if (noise.record_xml.count("/MakeSource") == 0) throw std::string("No appropriate header found");
    auto header = noise.header<PropSourceConst_t>("/MakeSource/PropSource");
    checkedDecayDir(header.j_decay);
    // Copies the field into the caller's list, since the local noise ends with this method.
    B = noise.data;

    push(xml_out, "NoisySource");
    write(xml_out, "NoisySrcId", params.bb.NoisySrcId);
    writeChecks(xml_out, "NoisySrc", noise, log, "noisy source");
    pop(xml_out);
    WrenIO::cout << "Noisy source successfully parsed" << std::endl;
    log.line("finished parsing noisy source ", params.bb.NoisySrcId);
    return header;
  }
};
} // namespace

const std::string InlineNoisyBuildingBlocksEnv::name = InlineNoisyBuildingBlocks::kind.name;
bool InlineNoisyBuildingBlocksEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineNoisyBuildingBlocks>});
}
} // namespace Kestrel
