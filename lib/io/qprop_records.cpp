// The records that are made of other records: those of stored fields and of files of contractions.
#include "io/qprop_io.h"

#include "io/record_version.h"

namespace Kestrel {
namespace {
// The steps that a record has, in the order of its document.
template <class Record> void listSteps(Members& m, Record& r)
{
  m.echo("version", 1);
  // Each test asks at compile time whether Record has the member, so one list serves all five
  // records: Propagator_t gets ForwardProp and PropSource, for example, and skips the rest. Moving
  // a line changes the order of the elements in the documents written.
  if constexpr (requires { r.seq_prop; }) m.required("SeqProp", r.seq_prop);
  if constexpr (requires { r.seq_source_sink_smear; }) m.required("SeqSourceSinkSmear", r.seq_source_sink_smear);
  if constexpr (requires { r.seq_source; }) m.required("SeqSource", r.seq_source);
  if constexpr (requires { r.forward_props; }) m.required("ForwardProps", r.forward_props);
  if constexpr (requires { r.prop_sink; }) m.required("PropSink", r.prop_sink);
  if constexpr (requires { r.forward_prop; }) m.required("ForwardProp", r.forward_prop);
  if constexpr (requires { r.prop_source; }) m.required("PropSource", r.prop_source);
  m.content("Config_info", r.config_info);
}

template <class Record> void listQuarks(Members& m, Record& r, const std::string& name, int quarks)
{
  m.required("Dirac_basis", r.dirac_basis);
  m.required("ForwardProps", r.forward_props);
  // Only a document read can bring a wrong count here: a meson record with 3 entries instead of 2
  // ends the run.
  if (m.reading() && r.forward_props.size() != quarks)
    abortRun(name + ": unexpected number of forward_props = " + std::to_string(r.forward_props.size()));
}
} // namespace

void MakeSourceProp_t::members(Members& m) { listSteps(m, *this); }
void Propagator_t::members(Members& m) { listSteps(m, *this); }
void ForwardProp_t::members(Members& m) { listSteps(m, *this); }
void SequentialSource_t::members(Members& m) { listSteps(m, *this); }
void SequentialProp_t::members(Members& m) { listSteps(m, *this); }

void QQbarMescomp_t::members(Members& m)
{
  m.echo("version", 2);
  listQuarks(m, *this, "QQbarMescomp", 2);
}

void QQQBarcomp_t::members(Members& m)
{
  // The value that holds if the document gives no version: such a file is read as version 1, while
  // writing uses 2.
  int version = m.reading() ? 1 : 2;
  m.optional("version", version);
  if (version != 1 && version != 2) abortUnsupportedVersion("QQQBarcomp", version);
  if (version == 2) return listQuarks(m, *this, "QQQBarcomp", 3);

  // Reached only when reading version 1, which has neither Dirac_basis nor a list. Its quarks
  // stand in Propagator1 to Propagator3, so i = 0 reads Propagator1, and the resize makes sure
  // that three entries exist to be filled.
  dirac_basis = false;
  forward_props.resize(3);
  for (int i = 0; i < 3; ++i) m.required("Propagator" + std::to_string(i + 1), forward_props[i]);
}
} // namespace Kestrel
