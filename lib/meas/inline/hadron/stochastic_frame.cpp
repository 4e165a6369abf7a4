/*
 * Loads the quark lines of a stochastic measurement and hands out their fields. The constructor
 * reads the solutions, rebuilds the noise sources from them and then compares the number of lines
 * with the one expected. After that, take() moves fields out of the lines, and report() closes one
 * timed phase and opens the next.
 */
#include "meas/inline/hadron/stochastic_frame.h"

namespace Kestrel {
void StochasticParams::namedObject(Members& m)
{
  m.group("NamedObject", [&] {
    m.required("gauge_id", gauge_id);
    m.group("Prop", [&] {
      m.required("operator_file", prop.op_file);
      m.required("operator", prop.op);
    });
  });
  // The lists are filled by the reading above, so the files can be noted only after it.
  if (!m.reading()) return;
  files.writes("operator_file", prop.op_file);
  for (const SolutionFiles& line : prop.op)
    for (const std::string& file : line.soln_files) files.reads("soln_files", file);
}

void whileCreating(const std::string& what, const std::function<void()>& step)
{
  try {
    step();
  } catch (const std::string& e) {
    abortRun(": Caught Exception creating " + what + ": " + e);
  } catch (...) { // memory, perhaps on this node alone
    abortRun(": Caught generic exception creating ", what);
  }
}

StochasticRun::StochasticRun(const StochasticParams::Prop_t& files, int lines, XMLWriter& xml_out)
    : op_file(files.op_file)
{
  watch.start();
  WrenIO::cout << "num_quarks= " << files.op.size() << std::endl;
  WrenIO::cout << "quarks.size= " << files.op.size() << std::endl;
  try {
    quarks = readQuarkSourceSolutions(files.op);
  } catch (const std::string& e) {
    abortRun("Error extracting headers: " + e);
  }
  report("Sources and solutions successfully read");
  whileCreating("source", [&] { rebuildDilutedSources(xml_out, quarks); });
  report("Sources saturated");
  if (quarks.size() != lines)
    abortRun("expecting " + std::to_string(lines) + " quarks but have num quarks= " + std::to_string(quarks.size()));
}

std::vector<LatticeFermion> StochasticRun::take(int j, Field field)
{
  std::vector<LatticeFermion> fields;
  fields.reserve(quarks[j].dilutions.size());
  // Only the chosen field is moved out. The dilutions stay in place, so the other field of line j
  // can still be taken.
  for (auto& dilution : quarks[j].dilutions) fields.push_back(std::move(dilution.*field));
  return fields;
}

void StochasticRun::report(const std::string& phase)
{
  watch.stop();
  WrenIO::cout << phase << ": time= " << watch.getTimeInSeconds() << " secs" << std::endl;
  // Without the reset, each phase would include the time of those before it.
  watch.reset();
  watch.start();
}
} // namespace Kestrel
