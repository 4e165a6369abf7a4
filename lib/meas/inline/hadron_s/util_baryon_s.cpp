/*
 * Computes nucleon correlators from staggered propagators and writes them as XML. The public
 * functions for local and for varied quarks both open the group and describe the smearing through
 * one helper, write their nucleons through another, and then close the group. The varied one makes
 * ten nucleons from four propagators, chosen by the letters in the nucleon's name.
 */
#include "meas/inline/hadron_s/util_baryon_s.h"

#include "meas/staggered/baryon_s.h"

#include <optional>

namespace Kestrel {
namespace {
using Quark = LatticeStaggeredPropagator;

// Takes one quark or three; their number selects the overload of baryon_s.
void writeBaryon(const std::string& tag, XMLWriter& xml_out, int j_decay, int t_length, const auto&... quarks)
{
  multi1d<Complex> barprop(t_length);
  baryon_s(quarks..., barprop, toArray({0, 0, 0, 0}), j_decay, 0);
  write(xml_out, tag, barprop);
}

// Leaves "baryon_correlators" open, so the caller must pop it after its nucleons. Without a
// fuzz_width only "L" is described.
void pushBaryons(XMLWriter& xml_out, int t_source, std::optional<int> fuzz_width)
{
  push(xml_out, "baryon_correlators");
  write(xml_out, "source_time", t_source);
  push(xml_out, "smearing_info");
  write_smearing_info("L", LOCAL_SRC, xml_out, 0);
  if (fuzz_width) write_smearing_info("F", FUZZED_SRC, xml_out, *fuzz_width);
  pop(xml_out);
}
} // namespace

void write_smearing_info(const std::string& tag, stag_src_enum type, XMLWriter& xml_out, int fuzz_width)
{
  push(xml_out, "smearing_basis");
  write(xml_out, "element_tag", tag);
  // A type for which sourceName gives null is written without "source_type".
  if (sourceName(type)) write(xml_out, "source_type", sourceName(type));
  if (type == FUZZED_SRC) write(xml_out, "fuzzed_width", fuzz_width);
  pop(xml_out);
}

void ks_compute_baryon(const std::string& tag, const Quark& q1, const Quark& q2, const Quark& q3, XMLWriter& xml_out,
                       int j_decay, int t_length)
{
  writeBaryon(tag, xml_out, j_decay, t_length, q1, q2, q3);
}

void ks_compute_baryon(const std::string& tag, const Quark& q, XMLWriter& xml_out, int j_decay, int t_length)
{
  writeBaryon(tag, xml_out, j_decay, t_length, q);
}

void compute_local_baryon_s(XMLWriter& xml_out, int t_source, int j_decay, int t_length, const Quark& P)
{
  pushBaryons(xml_out, t_source, std::nullopt);
  ks_compute_baryon("srcLLL_sinkLLL_nucleon", P, P, P, xml_out, j_decay, t_length);
  pop(xml_out);
}

void compute_vary_baryon_s(XMLWriter& xml_out, int t_source, int fuzz_width, int j_decay, int t_length, const Quark& P0,
                           const Quark& P1, const Quark& P2, const Quark& P3)
{
  // By quark line, local or fuzzed: at the source, at the sink.
  constexpr const char* nucleons[][2] = {{"LLL", "LLL"}, {"LLL", "FLL"}, {"FLL", "LLL"}, {"FLL", "FLL"},
                                         {"LLL", "FFL"}, {"FFL", "LLL"}, {"FFL", "FFL"}, {"LLL", "FFF"},
                                         {"FFF", "LLL"}, {"FFF", "FFF"}};
  // The first index is 1 for a quark fuzzed at the source, the second for one fuzzed at the sink.
  const Quark* const P[2][2] = {{&P0, &P1}, {&P2, &P3}};

  pushBaryons(xml_out, t_source, fuzz_width);
  for (const auto& ends : nucleons) {
    const std::string src = ends[0], sink = ends[1];
    const auto line = [&](int k) -> const Quark& { return *P[src[k] == 'F'][sink[k] == 'F']; };
    ks_compute_baryon("src" + src + "_sink" + sink + "_nucleon", line(0), line(1), line(2), xml_out, j_decay, t_length);
  }
  pop(xml_out);
}
} // namespace Kestrel
