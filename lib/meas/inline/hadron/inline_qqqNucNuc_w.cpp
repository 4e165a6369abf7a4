/*
 * Builds three-quark and quark-antiquark blocks for a table of hadrons and writes them to two
 * files, over a range of momenta and time slices. One quark is read for each id, and func checks
 * that they fit together before it makes the phases around the light quark's source. A document
 * with the headers and norms of the quarks is completed next and opens both files. Then
 * writeBlocks goes through the tables, whose numbers are places in the list of quarks.
 */
#include "meas/inline/hadron/inline_qqqNucNuc_w.h"

#include "meas/hadron/qqbar_w.h"
#include "meas/hadron/qqq_w.h"
#include "meas/inline/hadron/sink_props.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/output_head.h"

namespace Kestrel {
namespace {
struct InlineQQQNucNucParams : InlineParams
{
  // With 1 this allows the zero momentum and one unit either way along three axes, 7 in all; 2
  // adds twelve more and makes 19.
  int max_p2; // the largest squared momentum, in integers
  std::string gauge_id;
  multi1d<std::string> prop_ids; // the light quark, and perhaps the strange one
  // These names hold when the input leaves the tags out, so two measurements without them name the
  // same files.
  std::string qqq_file = "qqq.dat", qqbar_file = "qqbar.dat";

  void members(Members& m) // the echo has neither "version" nor "qqbar_file"
  {
    m.group("Param", [&] {
      if (m.reading()) m.version(2);
      m.required("max_p2", max_p2);
    });
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("prop_ids", prop_ids);
    });
    m.optional("qqq_file", qqq_file);
    if (m.reading()) m.optional("qqbar_file", qqbar_file);
    m.echo("xml_file", xml_file);
    if (!m.reading()) return;
    files.writes("qqq_file", qqq_file);
    files.writes("qqbar_file", qqbar_file);
  }
};

using Quarks = std::vector<SinkPropContainer_t>;

// The quarks of each hadron, by their place in "prop_ids". With one quark only the first of each kind is made.
struct Hadron
{
  const char* type;
  // A meson fills two places. The third is then 0 and is not read.
  int q[3];
};
// Place 0 is the light quark and 1 the strange one, so {0, 0, 1} is light, light, strange. The
// first entry of each table has to use 0 alone: writeBlocks makes it even with one propagator, and
// a 1 in it would reach past the end of the list.
constexpr Hadron baryons[] = {{"nucleon", {0, 0, 0}}, {"lambda", {0, 0, 1}}, {"sigma", {1, 0, 0}}, {"xi", {0, 1, 1}}};
constexpr Hadron mesons[] = {{"pion", {0, 0}}, {"kaon", {0, 1}}, {"kaonbar", {1, 0}}};

SinkPropContainer_t readProp(const std::string& id)
{
  // The result is dropped. The call stands outside the try, so that a wrong id is not reported as
  // an unreadable header.
  TheNamedObjMap::Instance().getData<LatticePropagator>(id); // the run's own handler reports a wrong id
  SinkPropContainer_t prop;
  try {
    prop = readSinkRecord(id);
  } catch (const std::string& e) {
    abortRun("Error extracting forward_prop header: " + e);
  }
  readQuark(prop);
  const multi1d<int>& bc = prop.bc;
  // Has to come before the log line, which reads four entries.
  if (bc.size() != Nd) abortRun("invalid resize in 1d: the boundary of " + id + " needs 4 entries");
  WrenIO::cout << "boundary = " << bc[0] << " " << bc[1] << " " << bc[2] << " " << bc[3] << std::endl;
  return prop;
}

// Writes the same to the output and to the files' document.
void writePropagatorInfo(std::initializer_list<XMLWriter*> writers, const Quarks& quarks)
{
  multi1d<Real> masses(quarks.size());
  // The norms are computed once, ahead of the loop over the writers, because each is a sum over
  // the lattice and is the same for both documents.
  std::vector<multi1d<Real>> norms;
  for (int i = 0; i < masses.size(); ++i) {
    masses[i] = quarks[i].mass;
    norms.push_back(sliceNorms(quarks[i].field(), quarks[i].decayDir()));
  }
  for (XMLWriter* writer : writers) {
    XMLWriter& xml = *writer;
    push(xml, "Propagator_info");
    write(xml, "Masses", masses);
    write(xml, "t_source", quarks[0].sourceSlice());
    push(xml, "Propagator");
    for (int i = 0; i < masses.size(); ++i) {
      push(xml, "elem");
      write(xml, "ForwardProp", quarks[i].forward_prop_header);
      push(xml, "Qprop_correlator");
      write(xml, "qp_corr", norms[i]);
      pop(xml);
      pop(xml);
    }
    pop(xml);
    pop(xml);
  }
}

class InlineQQQNucNuc : public InlineMeasurement<InlineQQQNucNucParams>
{
public:
  static constexpr MeasurementKind kind{.name = "QQQ_NUCNUC", .group = "qqqNucNuc_w"};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.gauge_id, gauge_xml);

    pushGroup(xml_out, update_no);
    WrenIO::cout << " QQQNucNuc: Spectroscopy for Wilson fermions" << std::endl;
    // The tables know the places 0 and 1, so a third propagator would have no use, and with none
    // there would be no quarks[0].
    if (params.prop_ids.size() != 1 && params.prop_ids.size() != 2)
      abortRun("OOOPS!! Don't know what to do with all theses propagators.... ");
    printLattice();
    writeHead(xml_out, params, u, gauge_xml, 1);

    Quarks quarks;
    for (const std::string& id : params.prop_ids) quarks.push_back(readProp(id));
    const SinkPropContainer_t& light = quarks[0];
    const multi1d<int> t_srce = sourceSite(light);
    for (const SinkPropContainer_t& quark : quarks) {
      // The blocks are labelled with the sink of quarks[0] alone, which is why the others have to
      // share it.
      if (quark.sink_type != light.sink_type) abortRun("Error!! sink types must be same for all propagators ");
      checkTimeAxis(light, quark);
    }
    // Needed because writeBlocks tests for "POINT_SINK" and labels whatever else it meets as
    // "SHELL".
    if (light.sink_type != "POINT_SINK" && light.sink_type != "SHELL_SINK")
      fail(": unknown sink type = " + light.sink_type);
    const SftMom phases(params.max_p2, t_srce, false, light.decayDir());

    XMLBufferWriter file_xml;
    push(file_xml, kind.group);
    writeOutputVersion(file_xml, 1);
    proginfo(file_xml);
    write(file_xml, "Input", params);
    write(file_xml, "Config_info", gauge_xml);
    writePropagatorInfo({&xml_out, &file_xml}, quarks);
    write(file_xml, "MomNum", phases.numMomenta());
    pop(file_xml);

    writeBlocks(file_xml, quarks, phases);
    pop(xml_out);
  }

  void writeBlocks(const XMLBufferWriter& file_xml, const Quarks& quarks, const SftMom& phases) const
  {
    WrenFileWriter qqq_file(file_xml, params.qqq_file, WRENIO_SINGLEFILE, WRENIO_SERIAL);
    WrenFileWriter qqbar_file(file_xml, params.qqbar_file, WRENIO_SINGLEFILE, WRENIO_SERIAL);
    // Both tables are used again for each hadron, so a block has to be written before the next one
    // is computed.
    multi2d<ThreeQuarks> qqq(phases.numMomenta(), phases.numSlices());
    multi2d<Propagator> qqbar(phases.numMomenta(), phases.numSlices());

    const std::string sink = quarks[0].sink_type == "POINT_SINK" ? "POINT" : "SHELL";
    // With a boundary of -1, three quarks that cross it together give (-1)(-1)(-1) = -1, while a
    // quark and an antiquark give 1. The factor bc therefore goes to the baryons and not to the
    // mesons.
    const int t0 = quarks[0].sourceSlice(), bc = quarks[0].timeBoundary();
    // Finds the field of quark i of a hadron: for the kaon, {0, 1}, S(m, 1) is the field of
    // quarks[1]. The return type keeps it a reference, where plain auto would copy a propagator.
    const auto S = [&](const Hadron& hadron, int i) -> const auto& { return quarks[hadron.q[i]].field(); };
    const auto baryon = [&](const Hadron& b) {
      compute_qqq(qqq, S(b, 0), S(b, 1), S(b, 2), phases, t0, bc);
      write_qqq(qqq_file, qqq, phases, b.type, sink);
    };
    const auto meson = [&](const Hadron& m) {
      compute_qqbar(qqbar, S(m, 0), S(m, 1), phases, t0);
      write_qqbar(qqbar_file, qqbar, phases, m.type, sink);
    };
    baryon(baryons[0]);
    meson(mesons[0]);
    if (quarks.size() == 2) {
      // Starts at 1 because entry 0 has been written above. With two quarks the files get four
      // baryons and three mesons, in the order of the tables.
      std::for_each(baryons + 1, std::end(baryons), baryon);
      std::for_each(mesons + 1, std::end(mesons), meson);
    }
    close(qqq_file);
    close(qqbar_file);
  }
};
} // namespace

const std::string InlineQQQNucNucEnv::name = InlineQQQNucNuc::kind.name;
bool InlineQQQNucNucEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineQQQNucNuc>});
}
} // namespace Kestrel
