/*
 * Loads the solutions of quark lines and makes their noise sources again from the headers read
 * with them. The reading must come first, since rebuildDilutedSources takes the parameters of each
 * dilution from its source_header. For each line one noise field is drawn, each dilution gives its
 * part of it, and the parts are subtracted from a copy until nothing is left.
 */
#include "meas/stochastic/quark_solutions.h"

#include "io/qprop_file.h"
#include "meas/sources/dilutezN_source_const.h"
#include "meas/sources/zN_src.h"

namespace Kestrel {
namespace {
namespace Diluted = DiluteZNQuarkSourceConstEnv;

// The first dilution sets the seed and N for the whole line, because all its dilutions must be
// parts of the same noise field.
void rebuildLine(QuarkSourceSolutions_t& line, int j)
{
  LatticeFermion noise, quark_noise; // all of it, and what the dilutions so far leave
  int N = 0;
  for (int k = 0; k < line.dilutions.size(); ++k) {
    const GroupXML_t& group = line.dilutions[k].source_header.source;
    if (group.id != Diluted::name) abortRun("Expected source_type = " + Diluted::name);
    WrenIO::cout << "Quark num= " << j << "  dilution num= " << k << std::endl;
    std::istringstream text(group.xml);
    XMLReader xml(text);
    Diluted::Params param;
    read(xml, group.path, param);

    if (k == 0) {
      line.j_decay = param.j_decay;
      line.seed = param.ran_seed;
      N = param.N;
      // Setting the seed right before the draw makes the noise independent of the lines rebuilt
      // earlier.
      RNG::setrn(line.seed);
      zN_src(noise, N);
      quark_noise = noise;
    }
    const std::string which = "quark source=" + std::to_string(j) + "  dilution=" + std::to_string(k);
    // A dilution with another seed or N belongs to another noise field, so its solution does not
    // fit the one drawn here.
    if (!toBool(param.ran_seed == line.seed)) abortRun(which + " seed does not match");
    if (param.N != N) abortRun(which + " N does not match");

    WrenIO::cout << "Diluted random complex ZN source" << std::endl;
    line.dilutions[k].source = Diluted::dilute(noise, param);
    quark_noise -= line.dilutions[k].source;
  }
  // The test is exact, without a tolerance. A dilution that is left out leaves its part of the
  // noise, and one listed twice leaves that part with the opposite sign.
  if (const double dcnt = toDouble(norm2(quark_noise)); dcnt != 0)
    abortRun("Noise not saturated by all potential solutions: dcnt=", dcnt);
}
} // namespace

void SolutionFiles::members(Members& m)
{
  m.required("soln_files", soln_files);
  // rebuildLine takes the seed and draws the noise at the first dilution, so a line needs at least
  // one.
  if (soln_files.size() == 0) throw std::string("a quark line has no soln_files");
}

multi1d<QuarkSourceSolutions_t> readQuarkSourceSolutions(const multi1d<SolutionFiles>& lines)
{
  multi1d<QuarkSourceSolutions_t> quarks(lines.size());
  for (int j = 0; j < lines.size(); ++j) {
    const multi1d<std::string>& files = lines[j].soln_files;
    WrenIO::cout << "Attempt to read solutions for source number=" << j << std::endl;
    quarks[j].dilutions.resize(files.size());
    WrenIO::cout << "dilutions.size= " << files.size() << std::endl;
    for (int k = 0; k < files.size(); ++k) {
      auto& dilution = quarks[j].dilutions[k];
      WrenIO::cout << "reading file= " << files[k] << std::endl;
      XMLReader file_xml, record_xml;
      readFermion(file_xml, record_xml, dilution.soln, files[k], WRENIO_SERIAL);
      read(record_xml, "/Propagator/PropSource", dilution.source_header);
      read(record_xml, "/Propagator/ForwardProp", dilution.prop_header);
    }
  }
  return quarks;
}

void rebuildDilutedSources(XMLWriter& xml_out, multi1d<QuarkSourceSolutions_t>& quarks)
{
  push(xml_out, "Norms");
  for (int j = 0; j < quarks.size(); ++j) rebuildLine(quarks[j], j);
  pop(xml_out);
}
} // namespace Kestrel
