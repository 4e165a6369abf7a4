/*
 * Fills the gauge field that a run starts from by looking up the configuration type in a table and
 * calling the fill function of the matching entry. An entry with an announcement makes its field;
 * one without reads it from a file, which is then noted as an input and checked after reading.
 * Where an entry has a record name, two small documents are made up in place of those that a file
 * would bring.
 */
#include "init/gauge_startup.h"

#include "actions/gauge/gaugebcs/schr_gaugebc_kinds.h"
#include "io/file_uses.h"
#include "io/gauge_io.h"
#include "io/kyugauge_io.h"
#include "io/readcppacs.h"
#include "io/readmilc.h"
#include "io/readsmew.h"
#include "util/gauge/hotst.h"
#include "util/gauge/unit_check.h"
#include "util/gauge/weak_field.h"

namespace Kestrel {
namespace {
// The two pointers are independent. The KYU entry has no announcement, as it reads a file, but has
// a record name, because readKYU() is given no XML reader to open.
struct Start
{
  CfgType type;
  const char* announcement; // of a field that is made, not read
  const char* record;       // the name of a field that comes without documents
  void (*fill)(GaugeField& u, XMLReader& file_xml, XMLReader& xml, const std::string& cfg_file);
};

// The boundary field of the non-perturbative Schroedinger functional, on the whole lattice.
void classicalField(GaugeField& u) { u = SchrNonPertGaugeBC(SchrGaugeBCParams()).SFBndFld(); }
// Shared by the PLOVER and SMEWIBIS entries, the only ones that pass file_xml on to their reader.
void readRecordFile(multi1d<LatticeColorMatrix>& u, XMLReader& file_xml, XMLReader& xml, const std::string& file)
{
  readGauge(file_xml, xml, u, file, WRENIO_SERIAL);
}

// The lambdas capture nothing, so they convert to the plain function pointer in Start; that type
// also settles their auto parameters.
const Start starts[] = {
    {CFG_TYPE_MILC, nullptr, nullptr, [](auto& u, auto&, auto& xml, auto& file) { readMILC(xml, u, file); }},
    {CFG_TYPE_NERSC, nullptr, nullptr, [](auto& u, auto&, auto& xml, auto& file) { readArchiv(xml, u, file); }},
    {CFG_TYPE_PLOVER, nullptr, nullptr, readRecordFile},
    {CFG_TYPE_SMEW, nullptr, nullptr, [](auto& u, auto&, auto& xml, auto& file) { readSmew(xml, u, file); }},
    {CFG_TYPE_SMEWIBIS, nullptr, nullptr, readRecordFile},
    {CFG_TYPE_KYU, nullptr, "kentucky", [](auto& u, auto&, auto&, auto& file) { readKYU(u, file); }},
    {CFG_TYPE_CPPACS, nullptr, nullptr, [](auto& u, auto&, auto& xml, auto& file) { readCPPACS(xml, u, file); }},
    {CFG_TYPE_DISORDERED, "Starting up disordered (random/hot) config", "disordered",
     [](auto& u, auto&, auto&, auto&) { HotSt(u); }},
    {CFG_TYPE_UNIT, "Starting up unit gauge (free) config", "unit", [](auto& u, auto&, auto&, auto&) { u = 1.0; }},
    {CFG_TYPE_WEAK_FIELD, "Starting up a weak field config", "weak_field",
     [](auto& u, auto&, auto&, auto&) { weakField(u); }},
    {CFG_TYPE_CLASSICAL_SF, "Starting up a classical Schroedinger functional config", "SF_classical",
     [](auto& u, auto&, auto&, auto&) { classicalField(u); }},
};

// For "unit" the file document is a group "gauge" with id 0, and the other document is one empty
// element named "unit".
void openGenerated(XMLReader& file_xml, XMLReader& xml, const char* record)
{
  XMLBufferWriter file, made;
  push(file, "gauge");
  write(file, "id", 0);
  pop(file);
  push(made, record);
  pop(made);
  file_xml.open(file);
  xml.open(made);
}
} // namespace

void gaugeStartup(XMLReader& gauge_file_xml, XMLReader& gauge_xml, GaugeField& u, const Cfg_t& cfg)
{
  for (const Start& start : starts) {
    if (start.type != cfg.cfg_type) continue;
    if (start.announcement)
      WrenIO::cout << start.announcement << std::endl;
    else
      FileUser().reads("cfg_file", cfg.cfg_file, Content::CONFIGURATION);
    // The Nd directions must exist before fill runs, so that an assignment such as u = 1.0 has
    // elements to set.
    u.resize(Nd);
    start.fill(u, gauge_file_xml, gauge_xml, cfg.cfg_file);
    if (!start.announcement) requireFiniteFile(u, cfg.cfg_file);
    if (start.record) openGenerated(gauge_file_xml, gauge_xml, start.record);
    return;
  }
  // Reached only if no entry matched, since a match returns from inside the loop.
  abortRun("gaugeStartup: Configuration type is unsupported.");
}
} // namespace Kestrel
