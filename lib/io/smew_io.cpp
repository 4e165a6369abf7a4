/*
 * Fills a Smew header from the running program and carries it to and from XML. One list,
 * forEachElement, fixes the names and their order, and read and write each pass it their own
 * action, so both directions use the same elements.
 */
#include "io/smew_io.h"

#include "io/version_and_date.h"

namespace Kestrel {
// Both halves of the banner come from the same constant, so it reads "1.0.0, 1.0.0". The extents
// are those of the lattice in use, which must be set up before a header is made.
SmewGauge_t::SmewGauge_t() : nrow(Layout::lattSize()), banner(std::string(version) + ", " + version), date(localDate())
{
  RNG::savern(seed);
}

// The elements in the order of the document.
template <class Header, class F> static void forEachElement(Header& h, F f)
{
  // Header is deduced as const for writing and non-const for reading. A member added to the struct
  // reaches the XML only if it is listed here too.
  f("cfg_version", h.cfg_version);
  f("date", h.date);
  f("banner", h.banner);
  f("FermTypeP", h.FermTypeP);
  f("Nd", h.Nd);
  f("Nc", h.Nc);
  f("BetaMC", h.BetaMC);
  f("BetaMD", h.BetaMD);
  f("KappaMC", h.KappaMC);
  f("KappaMD", h.KappaMD);
  f("MassMC", h.MassMC);
  f("MassMD", h.MassMD);
  f("dt", h.dt);
  f("MesTrj", h.MesTrj);
  f("TotalCG", h.TotalCG);
  f("TotalTrj", h.TotalTrj);
  f("spec_acc", h.spec_acc);
  f("NOver", h.NOver);
  f("TotalTry", h.TotalTry);
  f("TotalFail", h.TotalFail);
  f("Nf", h.Nf);
  f("Npf", h.Npf);
  f("RefMomTrj", h.RefMomTrj);
  f("RefFnoiseTrj", h.RefFnoiseTrj);
  f("LamPl", h.LamPl);
  f("LamMi", h.LamMi);
  f("AlpLog", h.AlpLog);
  f("AlpExp", h.AlpExp);
  f("nrow", h.nrow);
  f("seed", h.seed);
}

void read(XMLReader& xml, const std::string& path, SmewGauge_t& header)
{
  // The names in the list are relative to path, so they are looked up in a reader placed on that
  // element.
  XMLReader group(xml, path);
  forEachElement(header, [&](const char* name, auto& value) { read(group, name, value); });
}

void write(XMLWriter& xml, const std::string& path, const SmewGauge_t& header)
{
  push(xml, path);
  forEachElement(header, [&](const char* name, const auto& value) { writeHeaderElement(xml, name, value); });
  pop(xml);
}
} // namespace Kestrel
