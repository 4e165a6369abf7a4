// What no input file reaches of three-point functions: chosen paths, several backward propagators at once, and the
// readers of form factors. tests/mainprogs/test_three_point_files.py checks the numbers.
#include "test_hadron_spectrum.h"

#include "meas/hadron/BuildingBlocks_w.h"
#include "meas/hadron/formfac_w.h"
#include "meas/hadron/npr_vertex_w.h"
#include "meas/inline/hadron/block_file_names.h"
#include "meas/smear/displace.h"
#include "support/fatal_cases.h"

#include <fstream>
#include <unistd.h>

namespace {
// The same on all processes, and removed at the end.
struct Scratch
{
  explicit Scratch(const std::string& what) : name(fatalCaseFile(what + std::to_string(getpid())))
  {
    // Each process made a name from its own process id; after the broadcast all use the same one.
    Wren::Internal::broadcast_str(name);
  }
  ~Scratch()
  {
    // Other processes may still be working with the file, so the primary node waits for them
    // before it removes it.
    Skua_barrier();
    if (Layout::primaryNode()) std::filesystem::remove(name);
  }
  std::string bytes() const
  {
    std::ifstream file(name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  std::string name;
};

GaugeField anyLinks()
{
  GaugeField u(Nd);
  for (LatticeColorMatrix& link : u) gaussian(link);
  return u;
}

// Keeps [1], which ends there, and the continuations of [6] along direction 3, but not [6] itself.
template <class Code> void fewPaths(bool& DoThisPattern, bool& DoFurtherPatterns, multi1d<Code>& path)
{
  // Expects at least one link, since any size other than 1 reads path[1]. Codes 3 and 7 both mean
  // direction 3, so [6, 3] and [6, 7] are kept.
  DoThisPattern = path.size() == 1 ? path[0] == 1 : path[1] % Nd == 3;
  DoFurtherPatterns = path.size() == 1 && path[0] == 6;
}

void blocks(const std::vector<LatticePropagator>& backward, const LatticePropagator& F, const GaugeField& u,
            const std::vector<int>& gammas, const std::vector<std::string>& files, int mom2_max = 0,
            int canonical2_max = 0, int T1 = 0)
{
  const int NB = static_cast<int>(backward.size());
  multi1d<LatticePropagator> B(NB);
  multi1d<int> g(NB);
  multi2d<std::string> names(NB, 1);
  for (int k = 0; k < NB; ++k) B[k] = backward[k], g[k] = gammas[k], names[k][0] = files[k];
  const SftMom phases(mom2_max, false, 3), canonical(canonical2_max, false, 3);
  // The last slice is fixed at the end of the lattice, so T1 = 0 covers all slices and T1 = 1
  // leaves one out.
  BuildingBlocks(B, F, u, g, g, 3, fewPaths, phases, canonical, names, T1, phases.numSlices() - 1, 0, 0, "text",
                 phases.momentum(0), 3, false, false);
}

TEST(NprVertex, WritesTheChosenPathsOnly)
{
  setLattice();
  // NprVertex gets F alone. The formula below needs the backward quark too, made here from F by
  // gamma_5 hermiticity, with Gamma(15) as gamma_5.
  const LatticePropagator F = randomQuark(), B = Gamma(15) * adj(F) * Gamma(15);
  const GaugeField u = anyLinks();
  const Scratch scratch("vertices");
  XMLBufferWriter title;
  write(title, "title", 0);
  WrenFileWriter out(title, scratch.name, WRENIO_SINGLEFILE, WRENIO_SERIAL);
  NprVertex(F, u, 3, fewPaths, out);
  // A last record after the vertices. Finding it at the end of the reading shows that no further
  // vertex was written.
  write(out, title, Propagator(zero));
  out.close();

  XMLReader xml;
  WrenFileReader in(xml, scratch.name, WRENIO_SERIAL);
  Propagator V;
  for (const std::vector<int>& path : {std::vector<int>{}, {1}, {6, 3}, {6, 7}}) {
    LatticePropagator carried = F;
    // Codes below 4 step by -1, the others by +1: code 6 is +1 along direction 2, code 1 is -1
    // along direction 1.
    for (const int code : path) carried = displace(u, carried, code < Nd ? -1 : 1, code % Nd);
    for (int n = 0; n < 16; ++n) {
      read(in, xml, V);
      multi1d<int> linkDirs;
      read(xml, "/Vertex/linkDirs", linkDirs);
      EXPECT_TRUE(std::ranges::equal(linkDirs, path));
      const Propagator difference = V - sum(B * Gamma(n) * carried);
      EXPECT_LT(toDouble(localNorm2(difference)), 1e-24 * toDouble(localNorm2(V)));
    }
  }
  read(in, xml, V);
  EXPECT_EQ(xml.count("/title"), 1);
}

TEST(BuildingBlocks, OfSeveralBackwardPropagatorsAreThoseOfEach)
{
  setLattice();
  const LatticePropagator F = randomQuark(), B0 = randomQuark(), B1 = randomQuark();
  const GaugeField u = anyLinks();
  const Scratch first("first"), second("second"), alone("alone");
  blocks({B0, B1}, F, u, {3, 14}, {first.name, second.name});
  // The paths are the empty one, [1], [6, 3] and [6, 7], with 0 + 1 + 2 + 2 = 5 links. An Lt of 8
  // would give 4 * 1122 + 10 + 104 = 4602 bytes.
  const std::size_t records = 4, links = 5, Lt = Layout::lattSize()[3];
  EXPECT_EQ(first.bytes().size(), records * (2 + 16 * (6 + 8 * Lt)) + 2 * links + 104);
  blocks({B0}, F, u, {3}, {alone.name});
  EXPECT_TRUE(first.bytes() == alone.bytes());
  // The next call writes the same file again, so every process must have finished reading it.
  Skua_barrier();
  blocks({B1}, F, u, {14}, {alone.name});
  EXPECT_TRUE(second.bytes() == alone.bytes());
}

// Momenta up to p^2 = 1 are asked for, 7 of them, but the canonical list holds just zero.
FATAL_TEST(BuildingBlocks, MomentumWithoutFile, "BkwdFrwdTr: internal error: failed to find index of ordered momentum")
{
  setLattice();
  blocks({randomQuark()}, randomQuark(), anyLinks(), {0}, {"/dev/null"}, 1);
}

// Now the canonical list has 7 momenta as well, still with one file name.
FATAL_TEST(BuildingBlocks, TooFewFiles, "BuildingBlocks: number of datafile names incompatible with number of momenta")
{
  setLattice();
  blocks({randomQuark()}, randomQuark(), anyLinks(), {0}, {"/dev/null"}, 1, 1);
}

FATAL_TEST(BuildingBlocks, SomeSlices, "BuildingBlocks: T1 to T2 should be all time slices")
{
  setLattice();
  blocks({randomQuark()}, randomQuark(), anyLinks(), {0}, {"/dev/null"}, 0, 0, 1);
}

TEST(FormFac, RecordsAreReadAsTheyWereWritten)
{
  setLattice();
  FormFac_insertions_t form, back;
  FormFac(form, anyLinks(), randomQuark(), randomQuark(), 5, SftMom(1, false, 3), 2);
  form.version = 77;
  // Written as it is, this 0 would be refused on reading, as in WrongMagic, so the writer has to
  // supply the right number itself.
  form.formFacs[3].momenta[0].magic = 0;
  const Scratch original("form"), copy("copy");
  const auto save = [](const Scratch& file, const FormFac_insertions_t& record) {
    BinaryWriter out(file.name);
    write(out, record);
    out.finish("save");
  };
  save(original, form);
  BinaryReader in(original.name);
  read(in, back);
  save(copy, back);
  EXPECT_EQ(copy.bytes().size(), 136u + 7 * (448 + 384 * Layout::lattSize()[3]));
  EXPECT_TRUE(copy.bytes() == original.bytes());
}

// /dev/zero delivers zeros without end, so the reading gets as far as the magic number and finds
// 0.
FATAL_TEST(FormFac, WrongMagic, "read(FormFac_momenta_t): magic number invalid")
{
  BinaryReader in("/dev/zero");
  FormFac_momenta_t record;
  read(in, record);
}

TEST(SftMom, ProjectsSpinMatricesAsTheirElements)
{
  setLattice();
  const LatticeSpinMatrix spins = traceColor(randomQuark());
  for (const int j_decay : {0, 2, 3, -1}) {
    const SftMom phases(2, j_decay == 2, j_decay);
    const multi2d<SpinMatrix> sums = phases.sft(spins);
    const multi2d<Complex> element = phases.sft(LatticeComplex(peekSpin(spins, 1, 2)));
    for (int k = 0; k < phases.numMomenta(); ++k)
      for (int t = 0; t < phases.numSlices(); ++t)
        EXPECT_LT(toDouble(localNorm2(peekSpin(sums[k][t], 1, 2) - element[k][t])), 1e-20);
  }
}

TEST(BlockFileName, FormatsSignsAndSizesFromTheLastComponent)
{
  multi1d<int> q(3);
  // Each pair of %c and %d takes the sign and the size of one component, starting with q[2]: - and
  // 12, then + and 0, then + and 1. A pattern may use fewer pairs than there are components.
  q[0] = 1, q[1] = 0, q[2] = -12;
  const std::pair<const char*, const char*> cases[] = {
      {"q%c%d%c%d%c%d.dat", "q-12+0+1.dat"},
      {"%c%03i_%c%.2d_%2c%-2d|", "-012_+00_ +1 |"},
      {"100%%%c%+d", "100%-+12"},
      {"%-#02.5c%#d", "- 12"},
      {"plain", "plain"},
  };
  for (const auto& [pattern, name] : cases) EXPECT_EQ(blockFileName(pattern, q), name);
  // Refused are other conversions, a size without its sign before it, a seventh conversion for
  // three components, length modifiers, * and positional arguments, a lone % and an excessive
  // width.
  for (const char* pattern : {"%s", "%n", "%d", "%c%c", "%c%ld", "%c%*d", "%1$c", "%c%d%c%d%c%d%c", "a%", "%c%99999d"})
    EXPECT_THROW(blockFileName(pattern, q), std::string) << pattern;
}
} // namespace
