// The example of the hadron spectrum, on a small random field and with a second quark, against a calculation that
// shares no code with the program.
#include "wren_xmlio_fields.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <sstream>
#include <vector>

using namespace Wren;

namespace {
// Runs the program that a variable of the environment names, and that has to succeed. Returns what it prints.
std::string run(const std::string& variable, const std::string& arguments, int processes = 0)
{
  // The shell expands the variable, in quotes so that a path with spaces stays one word. Standard
  // input is empty.
  std::string command = "\"$" + variable + "\" " + arguments + " </dev/null";
  if (processes > 0) command = "\"$MPIEXEC\" -n " + std::to_string(processes) + " " + command;
  std::string text;
  std::FILE* output = popen(command.c_str(), "r");
  for (int c; (c = std::fgetc(output)) != EOF;) text += char(c);
  EXPECT_EQ(pclose(output), 0) << command << "\n" << text;
  return text;
}

// A text that is not there fails the test, so a change of the example cannot silently leave an
// edit undone. The search goes on behind the inserted text, which keeps it from finding its own
// result.
std::string replaced(std::string text, const std::string& from, const std::string& to)
{
  EXPECT_NE(text.find(from), std::string::npos) << from;
  for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
    text.replace(at, from.size(), to);
  return text;
}

// Edits that hold for both quarks come first, so that the copied steps for the heavy one contain
// them.
std::string smallInput()
{
  std::ifstream file(std::getenv("EXAMPLE"));
  std::string text(std::istreambuf_iterator<char>(file), {});
  text = replaced(text, "<nrow>8 8 8 16</nrow>", "<nrow>4 2 2 4</nrow>");
  text = replaced(text, "WEAK_FIELD", "DISORDERED");
  // With the source on the last time slice, the other slices are reached across the antiperiodic
  // boundary, so its sign is tested.
  text = replaced(text, "<t_srce>0 0 0 0</t_srce>", "<t_srce>1 0 1 3</t_srce>");
  text = replaced(text, "<avg_equiv_mom>true", "<avg_equiv_mom>false");

  // The same steps for a heavier quark, the second one of the pair.
  const auto startOf = [&text](const std::string& name) {
    // Searches from the name back to the elem that opens its measurement.
    return text.rfind("<elem>", text.find("<Name>" + name + "</Name>"));
  };
  const std::size_t first = startOf("PROPAGATOR"), end = startOf("HADRON_SPECTRUM");
  std::string heavy = text.substr(first, end - first);
  heavy = replaced(heavy, "<Mass>0.1</Mass>", "<Mass>0.4</Mass>");
  heavy = replaced(heavy, "propagator</prop_id>", "heavy</prop_id>");
  heavy = replaced(heavy, "point_point<", "heavy_point<");
  // text is unchanged since end was found, so the position still holds. The copy goes before the
  // spectrum, which refers to the heavy objects by name.
  text.insert(end, heavy);
  return replaced(text, "<second_id>point_point", "<second_id>heavy_point");
}

// By the words of the line that name them, in order of time.
using Correlators = std::map<std::string, std::vector<double>>;

// Needs small.xml in the working directory. The lattice, the source and the masses are those that
// smallInput puts into it and have to be changed together with them.
Correlators byHand()
{
  run("WRITE_LINKS", "small.xml small.links");
  std::istringstream lines(run("HADRONS_BY_HAND", "small.links 4 2 2 4 1 0 1 3 0.1 0.4 1"));
  Correlators correlators;
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string kind, number, momentum;
    int t;
    words >> kind >> number;
    if (kind == "mesons" || kind == "baryons") words >> momentum;
    words >> t;
    // Hadrons give a real and an imaginary part, currents one value. t is dropped, as the lines
    // come in order of time within a correlator.
    for (double value; words >> value;) correlators[kind + number + ":" + momentum].push_back(value);
  }
  return correlators;
}

Correlators fromOutput(const std::string& file)
{
  Correlators correlators;
  XMLReader output(file), pair(output, "/kestrel/InlineObservables/elem/hadspec/Wilson_hadron_measurements/elem");
  // XPath counts from 1: element(0) is elem[1].
  const auto element = [](int i) { return "elem[" + std::to_string(i + 1) + "]"; };

  const auto readHadrons = [&](const std::string& kind, const std::string& group, const std::string& name) {
    for (int n = 0; n < pair.count(group + "/elem"); ++n) {
      XMLReader momenta(pair, group + "/" + element(n) + "/momenta");
      for (int k = 0; k < momenta.count("elem"); ++k) {
        multi1d<int> p;
        multi1d<Complex> corr;
        read(momenta, element(k) + "/sink_mom", p);
        read(momenta, element(k) + "/" + name, corr);
        auto& values = correlators[kind + std::to_string(n) + ":" + std::to_string(p[0]) + "," + std::to_string(p[1]) +
                                   "," + std::to_string(p[2])];
        for (const Complex& z : corr) {
          values.push_back(z.elem().elem().elem().real());
          values.push_back(z.elem().elem().elem().imag());
        }
      }
    }
  };
  readHadrons("mesons", "Point_Point_Wilson_Mesons", "mesprop");
  readHadrons("baryons", "Point_Point_Wilson_Baryons", "barprop");

  const auto readCurrents = [&](const std::string& kind, const std::string& group) {
    const std::string array = "Point_Point_Meson_Currents/" + group;
    for (int n = 0; n < pair.count(array + "/elem"); ++n) {
      multi1d<double> corr;
      read(pair, array + "/" + element(n) + "/" + kind + "_current", corr);
      correlators[kind + std::to_string(n) + ":"].assign(corr.begin(), corr.end());
    }
  };
  readCurrents("vector", "Vector_currents");
  readCurrents("axial", "Axial_currents");
  return correlators;
}

TEST(HadronSpectrum, IsThatOfACalculationByHand)
{
  // The temporary stream closes at the end of this statement, so the file is complete before a
  // program reads it.
  std::ofstream("small.xml") << smallInput();
  const Correlators expected = byHand();
  // Two kinds of hadron, 16 numbers each, 7 momenta with p^2 up to 1, then the currents: 235 in
  // all.
  ASSERT_EQ(expected.size(), 2u * 16 * 7 + 9 + 2);
  for (const int processes : {1, 4}) {
    run("KESTREL", "-i small.xml -o small.out.xml", processes);
    const Correlators found = fromOutput("small.out.xml");
    // Equal counts, with every expected name found below, mean that the output holds no extra
    // correlator.
    ASSERT_EQ(found.size(), expected.size());

    double largest = 0; // of all differences, each relative to the largest value of its correlator
    for (const auto& [name, values] : expected) {
      ASSERT_TRUE(found.count(name)) << name;
      const std::vector<double>& other = found.at(name);
      ASSERT_EQ(other.size(), values.size()) << name;
      double scale = 0, difference = 0;
      for (std::size_t t = 0; t < values.size(); ++t) {
        scale = std::max(scale, std::abs(values[t]));
        difference = std::max(difference, std::abs(values[t] - other[t]));
      }
      // The bound is strict, so a correlator that is zero throughout fails: 0 is not less than 0.
      EXPECT_LT(difference, 1e-8 * scale) << name;
      largest = std::max(largest, difference / scale);
    }
    std::printf("largest relative difference on %d processes: %.2g\n", processes, largest);
  }
}
} // namespace
