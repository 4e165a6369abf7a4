/*
 * Reads and checks the settings for building blocks, keeps the text log, and prepares and starts
 * the computation. The head of the log is made in steps: the constructor begins it, settings()
 * adds a current, and endHead() closes it. The plaquettes and the norms of quark fields go both to
 * the log and to the XML output, as a check on what was loaded. A BlockOutput settles momenta,
 * file names and flavour in its constructor, so that bad input ends the run before compute()
 * starts the long work.
 */
#include "meas/inline/hadron/building_blocks_frame.h"

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "io/decay_axis.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/hadron/block_file_names.h"
#include "meas/inline/hadron/link_path_inputs.h"
#include "meas/inline/hadron/slice_norms.h"

namespace Kestrel {
// --- Parameters ---

void BlockOptions::members(Members& m, const std::string& measurement, const Since& since)
{
  // The version is local, so writing always starts from 5 and echoes the newest layout, whatever
  // version was read. Reading replaces it and so decides which elements are expected: version 3
  // has canonical, but neither time_reverse nor a fermion state.
  int version = 5;
  m.required("version", version);
  if (version < 1 || version > 5)
    abortRun(measurement + ": input parameter version " + std::to_string(version) + " unsupported.");

  // Read but not echoed. The version that introduced this element is passed in, as it is for
  // translate, because the measurements that share these options can differ in it.
  if (m.reading() && version >= since.use_sink_offset) m.required("use_sink_offset", use_sink_offset);
  linksMaxMember(m, links_max);
  m.required("mom2_max", mom2_max);
  if (mom2_max < 0) throw "mom2_max should not be negative but is " + std::to_string(mom2_max);
  if (version >= 3) m.required("canonical", canonical);
  if (version >= 5) m.required("time_reverse", time_reverse);
  if (version >= since.translate) m.required("translate", translate);
  // Older input cannot name a fermion state and gets the null group instead.
  if (version >= 4)
    fermStateMember(m, cfs);
  else
    cfs = CreateFermStateEnv::nullXMLGroup();
}

void BlockCurrent::members(Members& m)
{
  m.required("GammaInsertion", GammaInsertion);
  m.required("Flavor", Flavor);
  m.required("BBFileNamePattern", BBFileNamePattern);
}

void BlockIds::members(Members& m)
{
  m.required("OutFileName", OutFileName);
  m.required("GaugeId", GaugeId);
  m.required("FrwdPropId", FrwdPropId);
}

void checkBlockPattern(const BlockParams& params, const BlockCurrent& current)
{
  // The name is made even with use_sink_offset, so the form of the pattern is checked in either
  // case.
  const std::string atRest = blockFileName(current.BBFileNamePattern, SeqSource_t().sink_mom);
  if (!params.param.use_sink_offset) params.files.writes("BBFileNamePattern", atRest, Content::BLOCKS);
}

void checkBlockGamma(const char* record, int GammaInsertion)
{
  if (GammaInsertion < 0 || GammaInsertion >= Ns * Ns)
    abortRun(record + (": Gamma insertion out of bounds: " + std::to_string(GammaInsertion)));
}

// --- The log ---

BlockLog::BlockLog(const BlockIds& bb) : file(bb.OutFileName)
{
  line("");
  // The braces build a two-letter string: mu = 0 gives "NX", and mu = 3 gives "NT".
  for (int mu = 0; mu < Nd; ++mu) setting({'N', "XYZT"[mu]}, Layout::lattSize()[mu]);
  setting("Forward Propagator", bb.FrwdPropId);
  line("");
}

// Belongs between the constructor and endHead(), so that the current stands in the head of the
// log.
void BlockLog::settings(const BlockCurrent& current)
{
  setting("Gamma Insertion", current.GammaInsertion);
  setting("Flavor", current.Flavor);
  setting("Building Blocks", current.BBFileNamePattern);
}

void BlockLog::endHead(const BlockOptions& options, const BlockIds& bb, bool withTranslate)
{
  setting("Maximum Number of Links", options.links_max);
  setting("Maximum Spatial Momentum Squared", options.mom2_max);
  setting("Filename Canonicalization", options.canonical);
  setting("Time reverse building blocks", options.time_reverse);
  if (withTranslate) setting("Translate building blocks", options.translate);
  setting("Text Output File Name", bb.OutFileName);
  line("");
  CVSBuildingBlocks(file);
  line("CVSBuildingBlocks_hh = ", CVSBuildingBlocks_hh, "\n");
}

void BlockLog::finish(const std::string& measurement)
{
  line("\nFINISHED\n");
  file.finish(measurement);
}

// --- What is checked on the way ---

void writeBlockPlaquettes(XMLWriter& xml_out, BlockLog& log, const GaugeField& u)
{
  Real w_plaq, s_plaq, t_plaq, link;
  MesPlq(u, w_plaq, s_plaq, t_plaq, link);
  // Sends one value to the log and to the XML, so the two cannot disagree.
  const auto report = [&](const char* text, const char* element, const Real& value) {
    log.line(text, toDouble(value));
    write(xml_out, element, value);
  };
  log.line("basic gauge field observables");
  push(xml_out, "Observables");
  report("average plaquette            = ", "ave_plaq", w_plaq);
  report("average space-like plaquette = ", "ave_spacelike_plaq", s_plaq);
  report("average time-like plaquette  = ", "ave_timelike_plaq", t_plaq);
  report("average link trace           = ", "ave_link_trace", link);
  pop(xml_out);
}

void writeChecks(XMLWriter& xml_out, const std::string& prefix, StoredQuark& quark, BlockLog& log, const char* what)
{
  const multi1d<Real> check = sliceNorms(quark.data, tDir());
  // The log shows only the norm on slice 0; the XML gets all slices.
  log.line(what, " check = ", toDouble(check[0]));
  quark.writeDocuments(xml_out, prefix + "XML", prefix + "RecordXML");
  write(xml_out, prefix + "Check", check);
}

const LatticePropagator& readBlockForward(XMLWriter& xml_out, BlockLog& log, const std::string& id,
                                          PropSourceConst_t& source)
{
  WrenIO::cout << "Attempt to parse forward propagator" << std::endl;
  log.line("parsing forward propagator ", id, " ... ");
  StoredQuark F(id);
  // Both headers are read before the group "ForwardProp" is opened, so bad records leave no open
  // element.
  F.header<KestrelProp_t>("/Propagator/ForwardProp");
  read(F.record_xml, "/Propagator/PropSource", source);

  push(xml_out, "ForwardProp");
  write(xml_out, "FrwdPropId", id);
  writeChecks(xml_out, "FrwdProp", F, log, "forward propagator");
  pop(xml_out);
  WrenIO::cout << "Forward propagator successfully parsed" << std::endl;
  log.line("finished parsing forward propagator ", id);
  // The caller receives a reference, so F.data has to refer to the stored field and not to
  // something that ends with the local F.
  return F.data;
}

// --- The files ---

BlockOutput::BlockOutput(const std::string& measurement, const BlockParams& params, const BlockCurrent& current,
                         const multi1d<int>& origin, const multi1d<int>& mom_offset, int j_decay)
    : options(params.param), Phases(options.mom2_max, origin, mom_offset, false, j_decay),
      PhasesCanonical(options.mom2_max, origin, mom_offset, options.canonical, j_decay)
{
  // These errors are thrown as strings and end the run here, under the name of the measurement.
  // The member options is a reference to params.param, so params must outlive this object.
  try {
    // The names follow the momenta of PhasesCanonical, not those of Phases.
    names = blockFileNames(current.BBFileNamePattern, PhasesCanonical);
    for (const std::string& name : names) params.files.writes("BBFileNamePattern", name, Content::BLOCKS);
  } catch (const std::string& e) {
    abortRun(measurement + ": " + e);
  }
  // The position in the string is the flavour's number: U gives 0, S gives 2, T gives 5. The test
  // of the length is needed too, since find() also succeeds for an empty tag and for one such as
  // "UD".
  const std::size_t flavor = std::string("UDSCBT").find(current.Flavor);
  if (current.Flavor.size() != 1 || flavor == std::string::npos)
    abortRun(measurement + ": invalid flavor tag = " + current.Flavor + ", should be one of U,D,S,C,T,B");
  Flavors[0] = static_cast<int>(flavor);
  GammaInsertions[0] = current.GammaInsertion;
}

double BlockOutput::compute(BlockLog& log, const multi1d<LatticePropagator>& B, const LatticePropagator& F,
                            const GaugeField& u, int t_source, const SeqSource_t& sink) const
{
  log.line("calculating building blocks");
  WrenIO::cout << "calculating building blocks" << std::endl;
  const int j_decay = Phases.decayDir();
  // The range from 0 to numSlices() - 1 covers every slice along the decay direction. The lambda
  // is timed as a whole, so the seconds include the writing of the files.
  return secondsOf([&] {
    BuildingBlocks(B, F, u, GammaInsertions, Flavors, options.links_max, AllLinkPatterns, Phases, PhasesCanonical,
                   names, 0, Phases.numSlices() - 1, sliceOnLattice(t_source, j_decay), sink.t_sink, sink.seqsrc.id,
                   sink.sink_mom, j_decay, options.time_reverse, options.translate);
  });
}
} // namespace Kestrel
