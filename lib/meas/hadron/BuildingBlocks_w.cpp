/*
 * Contracts backward propagators with a forward one carried along paths of links, and writes the
 * results by momentum to binary files. LinkPaths hands over quarks on their paths in groups, and a
 * BlockFiles for each backward propagator takes them through spin contraction, Fourier transform,
 * gamma matrices and output. The buffer for the blocks is reused from path to path, so a path must
 * be written before the next is transformed. Files are opened before the first path is visited,
 * and their footers come last because they hold the number of records.
 */
#include "meas/hadron/BuildingBlocks_w.h"

#include "wren_rounding.h"

#include <cstdint>
#include <sys/resource.h>

namespace Kestrel {
namespace {
using Path = multi1d<unsigned short>;
using QuarksOnPaths = std::span<const QuarkOnPath<unsigned short>>;

template <class T> void writeAll(BinaryWriter& file, const T* items, std::size_t count)
{
  file.writeArray(reinterpret_cast<const char*>(items), sizeof(T), count);
}

// Signed or not, the same two bytes. Larger numbers are written modulo 65536.
void writeShorts(BinaryWriter& file, const std::vector<long long>& numbers)
{
  const std::vector<std::uint16_t> words(numbers.begin(), numbers.end());
  writeAll(file, words.data(), words.size());
}

// Where the slices stand in a file, and what reflecting them does to the rest.
struct TimeAxis
{
  int Lt, Tsrc;
  bool reverse, translate;

  int position(int t) const
  {
    const int distance = reverse ? Tsrc - t : t - Tsrc;
    // In C++ the remainder of a negative number is not positive, hence the added Lt and the second
    // remainder. With Lt = 64, Tsrc = 10 and t = 5, translate gives -5 and so 59, while reverse
    // without translate gives 5 + 10 = 15.
    return ((distance + (translate ? 0 : Tsrc)) % Lt + Lt) % Lt;
  }
  int link(int code) const { return reverse && code % Nd == tDir() ? reversedLink(code) : code; }
  double sign(int n) const { return reverse && n < 8 ? -1 : 1; }
};

// For each file the momenta of Phases that it holds.
std::vector<std::vector<int>> momentaOfFiles(const SftMom& Phases, const SftMom& PhasesCanonical)
{
  std::vector<std::vector<int>> momenta(PhasesCanonical.numMomenta());
  for (int m = 0; m < Phases.numMomenta(); ++m) {
    const int j = PhasesCanonical.momToNum(Phases.momentum(m));
    if (j < 0) abortRun("BkwdFrwdTr: internal error: failed to find index of ordered momentum");
    momenta[j].push_back(m);
  }
  return momenta;
}

// Lets the process have as many open files as it may ask for; shells give it about a thousand.
void raiseOpenFileLimit()
{
  rlimit files;
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
}

// The blocks of one backward propagator, on their way to its files.
class BlockFiles
{
public:
  BlockFiles(const LatticePropagator& B, int GammaInsertion, const SftMom& Phases, const SftMom& PhasesCanonical,
             const multi1d<std::string>& names, const TimeAxis& time)
      : B(withSourceGamma(B, GammaInsertion)), Phases(Phases), momenta(momentaOfFiles(Phases, PhasesCanonical)),
        time(time), names(names), files(names.size()), blocks(Phases.numMomenta() * numGammas * time.Lt)
  {
    for (int j = 0; j < names.size(); ++j) files[j].open(names[j]);
  }

  // Appends the record of a path, from the open spins of its currents at every site. Those took `ip` seconds.
  void BkwdFrwdTr(const Path& LinkDirs, const LatticeSpinMatrix& spins, double ip)
  {
    multi2d<SpinMatrix> sums;
    // The spins are transformed while still open. The gamma matrices are constant over the
    // lattice, so they can be inserted into the sums afterwards, and one transform of a spin
    // matrix serves all of them.
    const double ft = secondsOf([&] { sums = Phases.sft(spins); });
    const double gfg = secondsOf([&] { insertGammas(sums); });
    const double io = secondsOf([&] { writeRecords(LinkDirs); });

    // The times of the steps that are shared by all gamma matrices are printed per matrix, but the
    // total is that of the whole path.
    printSeconds("BkwdFrwdTr:  io time = ", io);
    printSeconds("BkwdFrwdTr: gfg time = ", gfg / numGammas);
    printSeconds("BkwdFrwdTr:  ip time = ", ip / numGammas);
    printSeconds("BkwdFrwdTr:  ft time = ", ft / numGammas);
    printSeconds("BkwdFrwdTr: total time = ", ip + ft + gfg + io);
  }

  // One pass for all paths: it reads 4608 bytes a site, and more of F where the cache does not hold its neighbours.
  void contract(QuarksOnPaths quarks)
  {
    std::vector<LatticeSpinMatrix> spins(quarks.size());
    const double ip = secondsOf([&] {
      alignas(64) QuarkRows scratch;
      forEachSiteNearTheLast([&](int i) {
        for (std::size_t k = 0; k < quarks.size(); ++k)
          spins[k].elem(i) = openSpins(B.elem(i), quarks[k].F.at(i, scratch));
      });
    });
    // The pass over the sites served all paths together, so each is charged an equal part of its
    // time. With no quarks the loop does not run and nothing is divided.
    for (std::size_t k = 0; k < quarks.size(); ++k) BkwdFrwdTr(quarks[k].LinkDirs, spins[k], ip / quarks.size());
  }

  void finish(int flavor, std::string text, int GammaInsertion, int DecayDir, int MaxNLinks, const multi1d<int>& SnkMom)
  {
    const multi1d<int>& L = Layout::lattSize();
    // Pads a short text with zero bytes and cuts a long one, so that the footer's length does not
    // depend on it.
    text.resize(64, '\0');
    for (std::size_t j = 0; j < files.size(); ++j) {
      BinaryWriter& file = files[j];
      writeShorts(file, {flavor, 0});
      writeAll(file, text.data(), text.size());
      writeShorts(file, {GammaInsertion, L[0], L[1], L[2], L[3], DecayDir, 0, time.Lt - 1, MaxNLinks, records,
                         std::ssize(momenta[j]), SnkMom[0], SnkMom[1], SnkMom[2]});
      // The checksum is taken before it is written, so it covers the records and the footer up to
      // this point, but not itself.
      write(file, file.getChecksum());
      writeShorts(file, {0, 3});
      file.finish("BuildingBlocks");
    }
  }

private:
  // The slices of one momentum and one gamma matrix lie next to each other, so that writeRecords()
  // can copy them as one run of 2 * Lt doubles.
  RComplex<double>* block(int m, int n) { return &blocks[(m * numGammas + n) * time.Lt]; }

  void insertGammas(const multi2d<SpinMatrix>& sums)
  {
    for (int m = 0; m < Phases.numMomenta(); ++m)
      for (int t = 0; t < time.Lt; ++t) {
        // position() maps the Lt slices one to one onto 0 to Lt - 1. The whole buffer is therefore
        // overwritten for a path, and needs no clearing in between.
        const int position = time.position(t);
        const SpinMatrixOf<double> M = sums[m][t].elem();
        unrolled<numGammas>([&](int n) WREN_INLINE_LAMBDA { block(m, n)[position] = time.sign(n) * gammaTrace(n, M); });
      }
  }

  void writeRecords(const Path& LinkDirs)
  {
    // Counts paths, not files: all files of this object get a record for the same path.
    ++records;
    // A record starts with the number of links and their codes. Then follow, for each gamma matrix
    // and momentum, three shorts and 2 * Lt floats. With Lt = 64 and one momentum that is 16 * (6
    // + 512) = 8288 bytes after the head.
    std::vector<long long> head{LinkDirs.size()};
    for (const int code : LinkDirs) head.push_back(time.link(code));

    std::vector<float> values(2 * time.Lt);
    for (std::size_t j = 0; j < files.size(); ++j) {
      writeShorts(files[j], head);
      // Watches the conversions from double to float below, and must live until overflowed() is
      // asked. A new one for each file lets the failure name the file concerned.
      const RoundingToSingle rounding;
      for (int n = 0; n < numGammas; ++n)
        for (const int m : momenta[j]) {
          const multi1d<int>& q = Phases.momentum(m);
          writeShorts(files[j], {q[0], q[1], q[2]});
          std::copy_n(numbersOf(*block(m, n)), values.size(), values.begin());
          writeAll(files[j], values.data(), values.size());
        }
      if (rounding.overflowed()) rounding.fail(names[j]);
    }
  }

  const LatticeQuarkRows B;
  const SftMom& Phases;
  const std::vector<std::vector<int>> momenta;
  const TimeAxis time;
  const multi1d<std::string> names;
  std::vector<BinaryWriter> files;
  std::vector<RComplex<double>> blocks; // of one path
  long long records = 0;
};

void reportShifts(const LinkTimes& times)
{
  WrenIO::cout << "AddLinks: shift time = " << times.shifts << " seconds with shift calls = " << times.shiftCalls
               << std::endl;
}
} // namespace

void BuildingBlocks(const multi1d<LatticePropagator>& B, const LatticePropagator& F, const GaugeField& U,
                    const multi1d<int>& GammaInsertions, const multi1d<int>& Flavors, unsigned short MaxNLinks,
                    LinkPattern<unsigned short> LinkPatternFn, const SftMom& Phases, const SftMom& PhasesCanonical,
                    const multi2d<std::string>& FileNames, short T1, short T2, short Tsrc, short /* Tsnk */,
                    const std::string& SeqSourceType, const multi1d<int>& SnkMom, short DecayDir, bool TimeReverse,
                    bool Translate)
{
  const TimeAxis time{.Lt = Phases.numSlices(), .Tsrc = Tsrc, .reverse = TimeReverse, .translate = Translate};
  // BlockFiles pairs file j with the momenta of group j, so the two counts must agree.
  if (FileNames.rowLength() != PhasesCanonical.numMomenta())
    abortRun("BuildingBlocks: number of datafile names incompatible with number of momenta");
  if (T1 != 0 || T2 != time.Lt - 1) abortRun("BuildingBlocks: T1 to T2 should be all time slices");

  double total = 0;
  // Runs a step, prints its time and adds it to the total. What happens outside the stages, such
  // as the setup of paths and rows, is not in the total.
  const auto stage = [&total](const char* text, auto work) {
    const double seconds = secondsOf(work);
    printSeconds(text, seconds);
    total += seconds;
  };
  std::vector<std::unique_ptr<BlockFiles>> blocks;
  // Holds blocks by reference, since the list is still empty when paths receives this function. It
  // must be filled before paths visits anything.
  const auto contract = [&](QuarksOnPaths quarks) {
    for (const auto& ofOneB : blocks) ofOneB->contract(quarks);
  };
  const LinkPaths<unsigned short> paths(U, MaxNLinks, LinkPatternFn, contract, reportShifts);
  const LatticeQuarkRows rows = byColorRows(F);

  stage("BuildingBlocks: time to open files = ", [&] {
    raiseOpenFileLimit(); // the files of all blocks are open at once
    for (int k = 0; k < B.size(); ++k)
      blocks.push_back(
          std::make_unique<BlockFiles>(B[k], GammaInsertions[k], Phases, PhasesCanonical, FileNames[k], time));
  });
  WrenIO::cout << "BuildingBlocks: start BkwdFrwdTr" << std::endl;
  stage("BuildingBlocks: total time for 0 links (single BkwdFrwdTr call) = ", [&] { paths.visitStored(rows); });
  WrenIO::cout << "BuildingBlocks: start AddLinks" << std::endl;
  stage("BuildingBlocks: total time for remaining links (outermost AddLinks call) = ", [&] { paths.AddLinks(rows); });
  stage("BuildingBlocks: time to write footer = ", [&] {
    for (int k = 0; k < B.size(); ++k)
      blocks[k]->finish(Flavors[k], SeqSourceType, GammaInsertions[k], DecayDir, MaxNLinks, SnkMom);
  });
  printSeconds("BuildingBlocks: total time = ", total);
}

void CVSBuildingBlocks(TextWriter& log)
{
  log << "CVSBuildingBlocks_hh = " << CVSBuildingBlocks_hh << "\n";
  log << "CVSBuildingBlocks_cc = $Id: BuildingBlocks_w.cpp, file format 3 $\n";
}
} // namespace Kestrel
