/*
 * Turns the records of how sources, propagators and sinks were made into structs and back into
 * XML. A reader takes the version first, ends the run if it is unknown, and then fills the struct.
 * Old propagators get their action rebuilt with the boundary inside; old sources, sinks and
 * sequential sources are rewritten as a document of the next version, which goes through the same
 * read again. Parameters that depend on the kind stay as XML text in GroupXML_t members, and the
 * writers put that text out as it is.
 */
#include "io/qprop_io.h"

#include "io/decay_axis.h"
#include "io/record_version.h"

namespace Kestrel {
namespace {
int readVersion(XMLReader& group)
{
  int version;
  read(group, "version", version);
  return version;
}

// In the first versions the boundary stood beside the action, which now holds it.
GroupXML_t fermactWithBoundary(XMLReader& group, int version)
{
  multi1d<int> boundary;
  read(group, "boundary", boundary);
  XMLBufferWriter text;
  push(text, "FermionAction");
  // The version 4 group brings its own boundary along when it is copied, so only the other branch
  // has to add one.
  if (version == 4) // the action's parameters are the record's own
    text << group;
  else {
    XMLReader action(group, "FermionAction");
    text << action;
    write(text, "boundary", boundary);
  }
  pop(text);
  // Parsing the assembled text yields the same kind of group that readXMLGroup takes from a newer
  // record.
  XMLReader xml(text);
  return readXMLGroup(xml, "/FermionAction", "FermAct");
}

// From version 9 on the record names the spins, versions 6 to 8 have only a flag, and older ones
// say nothing, which means full spins. Version 7 with nonRelProp true gives QUARK_SPIN_TYPE_UPPER;
// in version 10 the flag stays false, so the value read is returned.
QuarkSpinType readSpins(XMLReader& group, int version)
{
  QuarkSpinType spins = QUARK_SPIN_TYPE_FULL;
  bool nonRelProp = false;
  if (version >= 9)
    read(group, "quarkSpinType", spins);
  else if (version >= 6)
    read(group, "nonRelProp", nonRelProp);
  return nonRelProp ? QUARK_SPIN_TYPE_UPPER : spins;
}

// Smearing at either end, from the group's own decay direction.
void readSmearing(XMLReader& group, const std::string& tag, const std::string& kindTag, GroupXML_t& kind, int& j_decay)
{
  kind = readXMLGroup(group, tag, kindTag);
  read(group, tag + "/j_decay", j_decay);
}
void writeSmearing(XMLWriter& xml, const std::string& path, int version, const GroupXML_t& kind, int j_decay)
{
  push(xml, path);
  write(xml, "version", version);
  xml << kind.xml;
  // Repeats a value that the group's text holds too. readSmearing takes the one inside the group,
  // so changing j_decay in memory without kind.xml does not survive writing and reading back.
  write(xml, "j_decay", j_decay);
  pop(xml);
}

// --- Old sources and sinks: rewritten as their newer versions ---

// The kind of an old source or sink.
std::string oldKind(XMLReader& old, const std::string& end, int version, std::initializer_list<const char*> known)
{
  std::string type, wave_state;
  read(old, end + "_type", type);
  read(old, "wave_state", wave_state);
  // Thrown as std::string, the type that abortOnError catches, so an unsupported wave state or
  // kind ends the run with this message.
  if (wave_state != "S_WAVE") throw "version " + std::to_string(version) + " only supports S_WAVE";
  for (const char* name : known)
    if (type == name) return type;
  throw "Unsupported " + end + " type= " + type +
      "  in file= lib/io/qprop_io.cpp  at line= " + std::to_string(__LINE__);
}

// The value passes through type T, so an old element has to parse as T before it enters the new
// document.
template <class T> void copyElement(XMLWriter& to, XMLReader& from, const std::string& name)
{
  T value;
  read(from, name, value);
  write(to, name, value);
}

// Hands the converted text to the ordinary read of the same record. The text needs the root
// element Param and the newer version number: with the old number, read would convert it again
// without end.
template <class Record> void readRewritten(const char* label, const XMLBufferWriter& text, Record& param)
{
  WrenIO::cout << label << " = XX" << text.str() << "XX" << std::endl;
  XMLReader xml(text);
  read(xml, "/Param", param);
}

// What an old shell says, as the groups of its three steps.
void rewriteShell(XMLWriter& xml, XMLReader& end, const std::string& tag, const std::string& smearingTag, int j_decay)
{
  XMLReader old(end, tag);
  int laplace_power;
  read(old, "laplace_power", laplace_power);
  // The rewritten groups have no place for the power, so any value but 0 would be lost silently.
  if (laplace_power != 0) throw std::string("only laplace_power=0 supported");

  XMLReader smearing(old, smearingTag);
  push(xml, "SmearingParam");
  copyElement<std::string>(xml, smearing, "wvf_kind");
  copyElement<Real>(xml, smearing, "wvf_param");
  copyElement<int>(xml, smearing, "wvfIntPar");
  // The direction comes from the record's j_decay, not from the shell's own group, and is used
  // again for the link smearing below.
  write(xml, "no_smear_dir", j_decay);
  pop(xml);

  push(xml, "Displacement");
  write(xml, "DisplacementType", "SIMPLE_DISPLACEMENT");
  copyElement<int>(xml, old, "disp_length");
  copyElement<int>(xml, old, "disp_dir");
  pop(xml);

  push(xml, "LinkSmearing");
  write(xml, "LinkSmearingType", "APE_SMEAR");
  copyElement<int>(xml, old, "link_smear_num");
  copyElement<Real>(xml, old, "link_smear_fact");
  write(xml, "no_smear_dir", j_decay);
  pop(xml);
}

void readV5(XMLReader& old, PropSourceConst_t& param)
{
  const std::string type =
      oldKind(old, "source", 5, {"SHELL_SOURCE", "POINT_SOURCE", "WALL_SOURCE", "RAND_Z2_WALL_SOURCE"});
  int j_decay;
  multi1d<int> t_srce;
  read(old, "j_decay", j_decay);
  read(old, "t_source", t_srce);

  XMLBufferWriter text;
  push(text, "Param");
  write(text, "version", 6);
  push(text, "Source");
  // Shells carry the three groups from rewriteShell and are marked as version 2; the other kinds
  // have no such groups and are version 1.
  write(text, "version", type == "SHELL_SOURCE" ? 2 : 1);
  write(text, "SourceType", type);
  if (type == "SHELL_SOURCE") rewriteShell(text, old, "ShellSource", "SourceSmearingParam", j_decay);
  // Shell and point sources keep the whole site, walls only their slice. From the old site (1, 2,
  // 3, 10) with j_decay 3, a point source gets all four numbers as t_srce and a wall gets t_source
  // 10; sourceSlice finds 10 either way.
  if (type == "SHELL_SOURCE" || type == "POINT_SOURCE")
    write(text, "t_srce", t_srce);
  else
    write(text, "t_source", entryAlong(t_srce, j_decay));
  write(text, "j_decay", j_decay);
  pop(text);
  pop(text);
  readRewritten("source_xml", text, param);
}

// Works like readV5, but a sink has no position to carry over, only its kind, its shell parameters
// and the decay direction.
void readV4(XMLReader& old, PropSinkSmear_t& param)
{
  const std::string type = oldKind(old, "sink", 4, {"SHELL_SINK", "POINT_SINK", "WALL_SINK"});
  int j_decay;
  read(old, "j_decay", j_decay);

  XMLBufferWriter text;
  push(text, "Param");
  write(text, "version", 5);
  push(text, "Sink");
  write(text, "version", type == "SHELL_SINK" ? 2 : 1);
  write(text, "SinkType", type);
  if (type == "SHELL_SINK") rewriteShell(text, old, "ShellSink", "SinkSmearingParam", j_decay);
  write(text, "j_decay", j_decay);
  pop(text);
  pop(text);
  readRewritten("sink_xml", text, param);
}

void readV1(XMLReader& old, SeqSource_t& param)
{
  std::string seq_src;
  read(old, "seq_src", seq_src);

  XMLBufferWriter text;
  push(text, "Param");
  write(text, "version", 2);
  push(text, "SeqSource");
  write(text, "version", 1);
  write(text, "SeqSourceType", seq_src);
  copyElement<multi1d<int>>(text, old, "sink_mom");
  copyElement<int>(text, old, "t_sink");
  // No decay direction is read from a version 1 record, yet the version 2 read asks for one, so
  // the time direction is filled in.
  write(text, "j_decay", tDir());
  pop(text);
  pop(text);
  readRewritten("seqsrc_xml", text, param);
}

// --- The newest versions ---

int sourceSlice(XMLReader& source, int j_decay)
{
  int t_source;
  // If a source has both elements, t_source decides and t_srce is not looked at.
  if (source.count("t_source") > 0) {
    read(source, "t_source", t_source);
    return t_source;
  }
  if (source.count("t_srce") == 0) throw std::string("neither t_source nor t_srce found");
  multi1d<int> t_srce;
  read(source, "t_srce", t_srce);
  // The entry is chosen by direction, so the site must have one coordinate for each dimension.
  if (t_srce.size() != Nd) throw std::string("t_srce not expected size");
  return entryAlong(t_srce, j_decay);
}

// Runs the reading of one end; an error in it ends the run.
template <class Reading> void abortOnError(const std::string& what, Reading reading)
{
  // Catches std::string only; exceptions of other types pass through to the caller.
  try {
    reading();
  } catch (const std::string& e) {
    abortRun(what + e);
  }
}
} // namespace

// --- Propagators ---

void read(XMLReader& xml, const std::string& path, KestrelProp_t& param)
{
  XMLReader group(xml, path);
  const int version = readVersion(group);
  if (version < 4 || version > 10) abortUnsupportedVersion("KestrelProp", version);

  // Clears a reused param: versions 4 to 6 do not set obsvP, so the value of an earlier record
  // would otherwise remain.
  param = KestrelProp_t();
  if (version >= 7) param.fermact = readXMLGroup(group, "FermionAction", "FermAct");
  param.quarkSpinType = readSpins(group, version);
  param.invParam = readXMLGroup(group, "InvertParam", "invType");
  // Version 7 may leave obsvP out, and before that it is not looked for; the default true then
  // stands.
  if (version >= 8 || (version == 7 && group.count("obsvP") > 0)) read(group, "obsvP", param.obsvP);

  // Old records had the boundary beside the action and get it moved inside. In a newer record a
  // boundary at this level would be ignored, so it ends the run instead.
  if (version <= 6)
    param.fermact = fermactWithBoundary(group, version);
  else if (group.count("boundary") > 0)
    abortRun("KestrelProp: paranoia check - found a misplaced boundary");
}

void write(XMLWriter& xml, const std::string& path, const KestrelProp_t& param)
{
  push(xml, path);
  // The number tells read which elements to expect, here quarkSpinType and obsvP, so it has to
  // change together with the elements below.
  write(xml, "version", 9);
  write(xml, "quarkSpinType", param.quarkSpinType);
  write(xml, "obsvP", param.obsvP);
  // The stored text brings its own enclosing element, hence no push around it.
  xml << param.fermact.xml;
  xml << param.invParam.xml;
  pop(xml);
}

void read(XMLReader& xml, const std::string& path, KestrelMultiProp_t& param)
{
  XMLReader group(xml, path);
  const int version = readVersion(group);
  if (version < 5 || version > 9) abortUnsupportedVersion("KestrelMultiProp", version);

  // Unlike KestrelProp_t, param is not reset first; this is enough because every accepted version
  // assigns all four members.
  read(group, "MultiMasses", param.MultiMasses);
  if (version >= 7) param.fermact = readXMLGroup(group, "FermionAction", "FermAct");
  param.invParam = readXMLGroup(group, "InvertParam", "invType");
  param.quarkSpinType = readSpins(group, version);

  if (version <= 6) {
    param.fermact = fermactWithBoundary(group, version);
    // The text was assembled with FermionAction as its root, so the path has to start there.
    param.fermact.path = "/FermionAction";
  } else if (version == 7 && group.count("boundary") > 0)
    abortRun("KestrelMultiProp: paranoia check - found a misplaced boundary");
}

void write(XMLWriter& xml, const std::string& path, const KestrelMultiProp_t& param)
{
  push(xml, path);
  write(xml, "version", 9);
  write(xml, "quarkSpinType", param.quarkSpinType);
  write(xml, "MultiMasses", param.MultiMasses);
  xml << param.fermact.xml;
  xml << param.invParam.xml;
  pop(xml);
}

// --- Sources ---

multi1d<int> PropSourceConst_t::getTSrce() const
{
  try {
    // The site is not kept as a member but parsed from the source's text at each call.
    std::istringstream text(source.xml);
    XMLReader xml(text);
    multi1d<int> t_srce;
    read(xml, source.path + "/t_srce", t_srce);
    return t_srce;
  } catch (const std::string& e) {
    // Reported and passed on rather than ending the run, so the caller can decide. A wall source
    // rewritten from version 5 ends up here, since it holds only t_source.
    WrenIO::cerr << "Error reading source: " << e << std::endl;
    throw;
  }
}

void read(XMLReader& xml, const std::string& path, PropSourceConst_t& param)
{
  XMLReader group(xml, path);
  const int version = readVersion(group);
  if (version != 5 && version != 6) abortUnsupportedVersion("PropSourceConst", version);

  abortOnError("PropSourceConst: Error reading source: ", [&] {
    // Leaves only the lambda. The nested read of version 6 has filled param by then, and the lines
    // below would not fit the old group.
    if (version == 5) return readV5(group, param);
    readSmearing(group, "Source", "SourceType", param.source, param.j_decay);
    XMLReader source(group, "Source");
    // Needs j_decay from the line before, which selects the coordinate when only t_srce is given.
    param.t_source = sourceSlice(source, param.j_decay);
  });
}

void write(XMLWriter& xml, const std::string& path, const PropSourceConst_t& param)
{
  push(xml, path);
  write(xml, "version", 6);
  xml << param.source.xml;
  // Both values repeat what was read from the source; read takes them from inside the Source group
  // and ignores these two.
  write(xml, "j_decay", param.j_decay);
  write(xml, "t_source", param.t_source);
  pop(xml);
}

// --- Smearing of sources and sinks ---

void read(XMLReader& xml, const std::string& path, PropSourceSmear_t& param)
{
  XMLReader group(xml, path);
  const int version = readVersion(group);
  if (version != 6) abortUnsupportedVersion("PropSourceSmear", version);
  readSmearing(group, "Source", "SourceType", param.source, param.j_decay);
}

void read(XMLReader& xml, const std::string& path, PropSinkSmear_t& param)
{
  XMLReader group(xml, path);
  const int version = readVersion(group);
  if (version != 4 && version != 5) abortUnsupportedVersion("PropSinkSmear", version);

  abortOnError("PropSinkSmear: Error reading sink: ", [&] {
    if (version == 4) return readV4(group, param);
    readSmearing(group, "Sink", "SinkType", param.sink, param.j_decay);
  });
}

void write(XMLWriter& xml, const std::string& path, const PropSourceSmear_t& param)
{
  writeSmearing(xml, path, 6, param.source, param.j_decay);
}
void write(XMLWriter& xml, const std::string& path, const PropSinkSmear_t& param)
{
  writeSmearing(xml, path, 5, param.sink, param.j_decay);
}

// --- Sequential sources ---

void read(XMLReader& xml, const std::string& path, SeqSource_t& param)
{
  XMLReader group(xml, path);
  const int version = readVersion(group);
  if (version != 1 && version != 2) abortUnsupportedVersion("SeqSource", version);
  // Not wrapped in abortOnError as sources and sinks are, so an exception from the reading reaches
  // the caller.
  if (version == 1) return readV1(group, param);

  param.seqsrc = readXMLGroup(group, "SeqSource", "SeqSourceType");
  XMLReader source(group, "SeqSource");
  read(source, "t_sink", param.t_sink);
  read(source, "sink_mom", param.sink_mom);
  read(source, "j_decay", param.j_decay);
}

void write(XMLWriter& xml, const std::string& path, const SeqSource_t& param)
{
  push(xml, path);
  write(xml, "version", 2);
  // Only the text goes out, so a change to t_sink, sink_mom or j_decay alone is not stored.
  xml << param.seqsrc.xml;
  pop(xml);
}
} // namespace Kestrel
