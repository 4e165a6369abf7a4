// Runs of the program on one and on several processes.
#include "wren_xmlio.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <sys/wait.h>

using namespace Wren;

namespace {
// What one run leaves behind: the exit status of the launcher and its console, with standard error
// mixed in.
struct Result
{
  int status;
  std::string console;
};

// program is the name of an environment variable, not a path. It and MPIEXEC have to be set. The
// output is read to its end before pclose, so a program that prints much does not block on a full
// pipe.
Result runProgram(const char* program, int processes, const std::string& arguments)
{
  const std::string command = std::string(std::getenv("MPIEXEC")) + " -n " + std::to_string(processes) + " " +
                              std::getenv(program) + " " + arguments + " 2>&1 </dev/null";
  Result run;
  std::FILE* output = popen(command.c_str(), "r");
  for (int c; (c = std::fgetc(output)) != EOF;) run.console += char(c);
  // pclose gives a wait status; the tests compare the exit code inside it.
  run.status = WEXITSTATUS(pclose(output));
  return run;
}
Result kestrel(int processes, const std::string& arguments) { return runProgram("KESTREL", processes, arguments); }

// The temporary stream closes before this returns, so a program started next sees the whole file.
void writeFile(const std::string& name, const std::string& text) { std::ofstream(name) << text; }

// A valid input by default; a test names just the members that it changes. An empty rng leaves out
// the RNG element altogether.
struct Input
{
  std::string nrow = "4 4 4 8";
  std::string cfg_type = "WEAK_FIELD";
  std::string rng = "";
  std::string measurements = "";

  std::string text() const
  {
    return "<kestrel><Param><nrow>" + nrow + "</nrow><InlineMeasurements>" + measurements +
           "</InlineMeasurements></Param>" + rng + "<Cfg><cfg_type>" + cfg_type +
           "</cfg_type><cfg_file>none</cfg_file></Cfg></kestrel>";
  }
};

// Tests use positions in this list: 0 is w_plaq and 9 is link. Adding a name in the middle shifts
// them.
std::vector<double> observables(const std::string& file)
{
  XMLReader xml(file);
  std::vector<double> values;
  for (const char* name : {"w_plaq", "s_plaq", "t_plaq", "plane_01_plaq", "plane_02_plaq", "plane_12_plaq",
                           "plane_03_plaq", "plane_13_plaq", "plane_23_plaq", "link", "pollp/elem[1]/re",
                           "pollp/elem[2]/im", "pollp/elem[3]/re", "pollp/elem[4]/im"})
    read(xml, "/kestrel/Observables/" + std::string(name), values.emplace_back());
  return values;
}

// For runs on different grids, where sums are added in another order and the last digits may
// differ. b has to be at least as long as a.
void expectNear(const std::vector<double>& a, const std::vector<double>& b)
{
  for (std::size_t i = 0; i < a.size(); ++i) EXPECT_NEAR(a[i], b[i], 1e-13) << i;
}

TEST(Run, GivesTheSameNumbersOnAnyNodes)
{
  writeFile("weak.xml", Input().text());
  ASSERT_EQ(kestrel(1, "-i weak.xml -o weak.1.xml").status, 0);
  const auto expected = observables("weak.1.xml");
  EXPECT_NEAR(expected[0], 0.994764948925992, 1e-13);
  EXPECT_NEAR(expected[9], 0.379317698946318, 1e-13);
  // The empty string leaves the grid to the program; the other fixes 2 * 1 * 1 * 2 = 4 nodes.
  for (const char* grid : {"", "-geom 2 1 1 2"}) {
    ASSERT_EQ(kestrel(4, "-i weak.xml -o weak.4.xml " + std::string(grid)).status, 0);
    expectNear(observables("weak.4.xml"), expected);
  }
}

TEST(Run, StartsFromTheSameBitsOnAnyNodes)
{
  const auto fingerprints = [](int processes) {
    std::istringstream console(runProgram("START_FINGERPRINT", processes, "").console);
    std::string all;
    for (std::string line; std::getline(console, line);)
      if (line.starts_with("fingerprint")) all += line + "\n";
    return all;
  };
  const std::string expected = fingerprints(1);
  // One line for each of the three starts. Without this count, runs that print nothing would
  // compare equal.
  EXPECT_EQ(std::count(expected.begin(), expected.end(), '\n'), 3) << expected;
  EXPECT_EQ(fingerprints(2), expected);
  // Six nodes need a cut in three, and only the direction of 12 sites in start_fingerprint divides
  // evenly by 3.
  EXPECT_EQ(fingerprints(6), expected);
}

// The input that an output repeats is a whole one.
TEST(Run, CanBeRepeatedFromItsOutput)
{
  writeFile("hot.xml", Input{.cfg_type = "DISORDERED",
                             .rng = "<RNG><Seed><elem>5</elem><elem>6</elem><elem>7</elem>"
                                    "<elem>8</elem></Seed></RNG>"}
                           .text());
  ASSERT_EQ(kestrel(2, "-i hot.xml -o hot.out.xml").status, 0);

  XMLReader output("hot.out.xml");
  // Just the part of the output that repeats the input; printed by itself it has to be a document
  // that the program accepts.
  XMLReader input(output, "/kestrel/Input/kestrel");
  std::ostringstream text;
  input.print(text);
  writeFile("again.xml", text.str());
  ASSERT_EQ(kestrel(2, "-i again.xml -o again.out.xml").status, 0);
  // Exact equality, as both runs use two processes and the same seed.
  EXPECT_EQ(observables("again.out.xml"), observables("hot.out.xml"));
  int limb;
  read(output, "/kestrel/RNG/Seed/elem[4]", limb);
  EXPECT_EQ(limb, 8);
  EXPECT_EQ(output.count("/kestrel/Config_info/disordered"), 1);
  EXPECT_EQ(output.count("/kestrel/*"), 6);
}

TEST(Run, TakesNamesFromItsDirectory)
{
  std::filesystem::create_directories("sub");
  writeFile("sub/DATA", Input{.cfg_type = "UNIT"}.text());
  // Without -i and -o the names DATA and XMLDAT apply, both inside sub.
  const Result run = kestrel(1, "--kestrel-cwd sub -l log -x");
  EXPECT_EQ(run.status, 0) << run.console;
  EXPECT_NE(run.console.find("KESTREL: ran successfully"), std::string::npos);
  // With unit links each plaquette is exactly 1, so no tolerance is needed.
  EXPECT_EQ(observables("sub/XMLDAT")[0], 1);
  EXPECT_FALSE(std::filesystem::exists("sub/log"));
}

std::string plaquette(int version, const std::string& gauge_id)
{
  return "<elem><Name>PLAQUETTE</Name><Param><version>" + std::to_string(version) +
         "</version></Param><NamedObject><gauge_id>" + gauge_id + "</gauge_id></NamedObject></elem>";
}

// message is a part of the console text that the run has to show. The default arguments suit the
// cases whose mistake lies in the input itself.
struct Mistake
{
  const char* message;
  std::string input;
  std::string arguments = "-i mistake.xml -o mistake.out.xml";
};

TEST(Run, EndsWithAMessageAndStatusOne)
{
  const std::string seed3 = "<RNG><Seed><elem>1</elem><elem>2</elem><elem>3</elem></Seed></RNG>";
  const std::string unknown = "<elem><Name>PLAQUETE</Name></elem>";
  // In the cases with elem[2] the first measurement is a valid one, so the message has to point to
  // the second and not merely to the list.
  const Mistake mistakes[] = {
      {"Error opening read file = ./none.xml", "", "-i none.xml"},
      {"KESTREL: Caught Exception reading XML: ", "<kestrel><Param></kestrel>"},
      {"Error reading XML : ", "<kestrel><Param><nrow>4 4 4 8</nrow></Param></kestrel>"},
      {"Error reading XML : ", Input{.rng = "<RNG/>"}.text()},
      {"A Seed has four limbs, RNG/Seed has 3", Input{.rng = seed3}.text()},
      {"No enum CfgType registered for string COLD", Input{.cfg_type = "COLD"}.text()},
      {"Error in reading array nrow", Input{.nrow = "4 four 4 8"}.text()},
      {"dimension of lattice size", Input{.nrow = "4 4 8"}.text()},
      {"lattice size 0 is not positive", Input{.nrow = "4 4 0 8"}.text()},
      {"Factory error: unknown identifier: id = PLAQUETE", Input{.measurements = unknown}.text()},
      {"elem[2]: ", Input{.measurements = plaquette(2, "default_gauge_field") + "<elem/>"}.text()},
      {"elem[2]: PLAQUETTE",
       Input{.measurements = plaquette(2, "default_gauge_field") + plaquette(3, "default_gauge_field")}.text()},
      {"Doing elem[2]", Input{.measurements = plaquette(2, "default_gauge_field") + plaquette(2, "u")}.text()},
      {"Error opening write file = /none/out.xml", Input().text(), "-i mistake.xml -o /none/out.xml"},
      {"Error writing file = /dev/full", Input().text(), "-i mistake.xml -o /dev/full"},
      {"Error: dangling -cwd specified. ", "", "--kestrel-cwd"},
  };
  for (const auto& [message, input, arguments] : mistakes)
    for (int processes : {1, 4}) {
      writeFile("mistake.xml", input);
      const auto start = std::chrono::steady_clock::now();
      const Result run = kestrel(processes, arguments);
      EXPECT_EQ(run.status, 1) << message << " on " << processes << ":\n" << run.console;
      EXPECT_NE(run.console.find(message), std::string::npos) << message << " on " << processes << ":\n" << run.console;
      EXPECT_EQ(run.console.find("ran successfully"), std::string::npos);
      // An error on several nodes has to end the run promptly, not after a long wait of the
      // others.
      EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(30));
    }
}

TEST(Run, HelpsWithStatusZero)
{
  for (int processes : {1, 4}) {
    const Result run = kestrel(processes, "-i a.xml --help");
    EXPECT_EQ(run.status, 0);
    // The option before --help counts: its value shows in brackets as the current name.
    EXPECT_NE(run.console.find("   --kestrel-i   [./a.xml]  xml input file name\n"), std::string::npos) << run.console;
  }
}
} // namespace
