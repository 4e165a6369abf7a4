// The records that are made of other records: those of stored fields and of files of contractions.
#include "io/qprop_io.h"

#include "io/record_version.h"

namespace Kestrel {
namespace {
// f(element, member) for the steps that a record has, in the order of its document.
template <class Record, class F> void forEachStep(Record& r, F f)
{
  if constexpr (requires { r.seq_prop; }) f("SeqProp", r.seq_prop);
  if constexpr (requires { r.seq_source_sink_smear; }) f("SeqSourceSinkSmear", r.seq_source_sink_smear);
  if constexpr (requires { r.seq_source; }) f("SeqSource", r.seq_source);
  if constexpr (requires { r.forward_props; }) f("ForwardProps", r.forward_props);
  if constexpr (requires { r.prop_sink; }) f("PropSink", r.prop_sink);
  if constexpr (requires { r.forward_prop; }) f("ForwardProp", r.forward_prop);
  if constexpr (requires { r.prop_source; }) f("PropSource", r.prop_source);
}

template <class Record> void readSteps(XMLReader& xml, const std::string& path, Record& record)
{
  XMLReader group(xml, path);
  forEachStep(record, [&](const char* name, auto& step) { read(group, name, step); });
  XMLReader config(group, "Config_info");
  std::ostringstream text;
  config.printCurrentContext(text);
  record.config_info = text.str();
}

template <class Record> void writeSteps(XMLWriter& xml, const std::string& path, const Record& record)
{
  push(xml, path);
  write(xml, "version", 1);
  forEachStep(record, [&](const char* name, const auto& step) { write(xml, name, step); });
  write(xml, "Config_info", record.config_info);
  pop(xml);
}

template <class Record> void readQuarks(XMLReader& group, const std::string& name, int quarks, Record& record)
{
  read(group, "Dirac_basis", record.dirac_basis);
  read(group, "ForwardProps", record.forward_props);
  if (record.forward_props.size() != quarks)
    abortRun(name + ": unexpected number of forward_props = " + std::to_string(record.forward_props.size()));
}

template <class Record> void writeQuarks(XMLWriter& xml, const std::string& path, const Record& record)
{
  if (path != ".") push(xml, path);
  write(xml, "version", 2);
  write(xml, "Dirac_basis", record.dirac_basis);
  write(xml, "ForwardProps", record.forward_props);
  if (path != ".") pop(xml);
}
} // namespace

void read(XMLReader& xml, const std::string& path, MakeSourceProp_t& param) { readSteps(xml, path, param); }
void read(XMLReader& xml, const std::string& path, Propagator_t& param) { readSteps(xml, path, param); }
void read(XMLReader& xml, const std::string& path, ForwardProp_t& param) { readSteps(xml, path, param); }
void read(XMLReader& xml, const std::string& path, SequentialSource_t& param) { readSteps(xml, path, param); }
void read(XMLReader& xml, const std::string& path, SequentialProp_t& param) { readSteps(xml, path, param); }

void write(XMLWriter& xml, const std::string& path, const MakeSourceProp_t& param) { writeSteps(xml, path, param); }
void write(XMLWriter& xml, const std::string& path, const Propagator_t& param) { writeSteps(xml, path, param); }
void write(XMLWriter& xml, const std::string& path, const ForwardProp_t& param) { writeSteps(xml, path, param); }
void write(XMLWriter& xml, const std::string& path, const SequentialSource_t& param) { writeSteps(xml, path, param); }
void write(XMLWriter& xml, const std::string& path, const SequentialProp_t& param) { writeSteps(xml, path, param); }

void read(XMLReader& xml, const std::string& path, QQbarMescomp_t& param)
{
  XMLReader group(xml, path);
  readQuarks(group, "QQbarMescomp", 2, param);
}

void read(XMLReader& xml, const std::string& path, QQQBarcomp_t& param)
{
  XMLReader group(xml, path);
  int version = 1;
  if (group.count("version") > 0) read(group, "version", version);
  if (version != 1 && version != 2) abortUnsupportedVersion("QQQBarcomp", version);
  if (version == 2) return readQuarks(group, "QQQBarcomp", 3, param);

  param.dirac_basis = false;
  param.forward_props.resize(3);
  for (int i = 0; i < 3; ++i) read(group, "Propagator" + std::to_string(i + 1), param.forward_props[i]);
}

void write(XMLWriter& xml, const std::string& path, const QQbarMescomp_t& param) { writeQuarks(xml, path, param); }
void write(XMLWriter& xml, const std::string& path, const QQQBarcomp_t& param) { writeQuarks(xml, path, param); }
} // namespace Kestrel
