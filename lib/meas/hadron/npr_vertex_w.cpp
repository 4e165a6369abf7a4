/*
 * Contracts a backward propagator with a forward one that is carried along paths of links.
 * NprVertex() lays both out by colour rows and lets LinkPaths hand over the quarks, first without
 * links, then with them. For each path OpenVertex adds up a real matrix product over the node's
 * sites, closes it with the gamma matrices and sums over the nodes, and writeVertices() writes the
 * records. The backward propagator is prepared once and serves all paths.
 */
#include "meas/hadron/npr_vertex_w.h"

#include "util/ferm/gamma5_herm_w.h"
#include "wren_lanes.h"

namespace Kestrel {
namespace {
// sum_x B(x)[i k] F(x)[l j], a colour matrix for any four spins: every gamma matrix between k and l follows from it.
//
// It is one product of real matrices, left^T right: the colour rows of B^T and of F, for one site after the other. That
// takes 55296 flops a site.
class OpenVertex
{
public:
  OpenVertex(const LatticeQuarkRows& transposedB, const CarriedQuark& F)
  {
    // The last block may be shorter: 40 sites are taken as 16, 16 and 8.
    for (int first = 0; first < Layout::sitesOnNode(); first += depth) {
      const int sites = std::min(depth, Layout::sitesOnNode() - first);
      // at() fills the scratch argument only for a quark with a link; otherwise it returns the
      // stored site. The assignment is what brings that site into right.
      for (int k = 0; k < sites; ++k) right[k] = F.at(first + k, right[k]);
      // The tiles must cover the matrix exactly, so width has to be a multiple of both tile sizes.
      // With eight lanes, 96 splits into 4 tiles of 24 columns and 12 of 8 rows.
      for (int q = 0; q < width; q += tileVectors * laneCount)
        for (int p = 0; p < width; p += tileRows) addTile(p, q, numbersOf(transposedB.elem(first)), Nc * sites);
    }
  }

  // Collective.
  multi1d<Propagator> closeWithGammas() const
  {
    multi1d<Propagator> V(numGammas);
    V = zero;
    for (int n = 0; n < numGammas; ++n)
      for (int k = 0; k < Ns; ++k)
        for (int i = 0; i < Ns; ++i)
          for (int j = 0; j < Ns; ++j) {
            // A gamma matrix has a single entry in row k, a power of i at column[k], so one l is
            // enough for each k.
            auto& v = V[n].elem().elem(i, j);
            v = v + timesPowerOfI(gammaMatrices[n].power[k], colors(i, k, gammaMatrices[n].column[k], j));
          }
    // One call sums the matrices of all gammas, starting from the first, which relies on their
    // lying side by side in memory.
    Wren::Internal::globalSum(&V[0].elem(), numGammas);
    return V;
  }

private:
  static constexpr int width = numbers<PropagatorSite> / Nc;
  static constexpr int depth = 16;                            // sites that are multiplied at a time
  static constexpr int tileRows = laneCount, tileVectors = 3; // a tile of sums fills three quarters of the registers

  // The place of a real part in a colour row; the imaginary part follows it. Spins 1 and 2 with
  // colour 1 give 2 * (3 * 6 + 1) = 38.
  static constexpr int column(int s, int t, int color) { return 2 * (Nc * (Ns * s + t) + color); }

  PColorMatrix<RComplex<double>, Nc> colors(int i, int k, int l, int j) const
  {
    PColorMatrix<RComplex<double>, Nc> m;
    for (int a = 0; a < Nc; ++a)
      for (int b = 0; b < Nc; ++b) {
        // B was transposed, so its summed spin k comes first here and its open spin i second.
        const int p = column(k, i, a), q = column(l, j, b);
        // Puts the complex product together from real ones: p + 1 and q + 1 are the imaginary
        // parts.
        m.elem(a, b) = {sum[p][q] - sum[p + 1][q + 1], sum[p][q + 1] + sum[p + 1][q]};
      }
    return m;
  }

  WREN_INLINE void addTile(int p, int q, const double* left, int rows)
  {
    const auto lanesAt = [](const double* numbers) {
      Lanes x;
      std::memcpy(&x, numbers, sizeof x);
      return x;
    };
    const auto forTile = [](auto f) {
#pragma GCC unroll 8
      for (int r = 0; r < tileRows; ++r)
#pragma GCC unroll 3
        for (int v = 0; v < tileVectors; ++v) f(r, v);
    };
    Lanes tile[tileRows][tileVectors];
    // The tile starts from what earlier blocks left in sum and stays in local vectors for all
    // rows, so memory is read and written once per block.
    forTile([&](int r, int v) { tile[r][v] = lanesAt(&sum[p + r][q + v * laneCount]); });
    for (int k = 0; k < rows; ++k)
      forTile([&](int r, int v) {
        tile[r][v] += left[k * width + p + r] * lanesAt(numbersOf(right[0]) + k * width + q + v * laneCount);
      });
    forTile([&](int r, int v) { std::memcpy(&sum[p + r][q + v * laneCount], &tile[r][v], sizeof(Lanes)); });
  }

  alignas(64) QuarkRows right[depth];
  alignas(64) double sum[width][width] = {};
};

void writeVertices(WrenFileWriter& file, const multi1d<int>& LinkDirs, const multi1d<Propagator>& V)
{
  for (int n = 0; n < numGammas; ++n) {
    WrenIO::cout << "BkwdFrwd: LinkDirs = " << LinkDirs << "  gamma = " << n << "\n";
    XMLBufferWriter record_xml;
    push(record_xml, "Vertex");
    write(record_xml, "linkDirs", LinkDirs);
    write(record_xml, "gamma", n);
    pop(record_xml);
    write(file, record_xml, V[n]);
  }
  if (file.bad()) file.close(); // which ends the run, with the name of the file
}

// The sixteen records of one path.
void BkwdFrwd(const LatticeQuarkRows& transposedB, const QuarkOnPath<int>& quark, WrenFileWriter& file)
{
  const double seconds = secondsOf([&] {
    // On the heap because the object is large: sum alone takes 96 x 96 doubles, or 72 KiB.
    writeVertices(file, quark.LinkDirs, std::make_unique<OpenVertex>(transposedB, quark.F)->closeWithGammas());
  });
  printSeconds("BkwdFrwd: total time = ", seconds);
}

void reportLinks(const LinkTimes& times) { printSeconds("AddLinks: total time = ", times.total); }
} // namespace

void NprVertex(const LatticePropagator& F, const GaugeField& U, unsigned short MaxNLinks, LinkPattern<int> pattern,
               WrenFileWriter& file)
{
  // The transpose makes the summed colour the row index of both factors, as OpenVertex needs.
  const LatticeQuarkRows rows = byColorRows(F), transposedB = byColorRows(transpose(gamma5Herm(F)));
  const auto contract = [&](std::span<const QuarkOnPath<int>> quarks) {
    for (const auto& quark : quarks) BkwdFrwd(transposedB, quark, file);
  };
  const LinkPaths<int> paths(U, MaxNLinks, pattern, contract, reportLinks);

  WrenIO::cout << "NprVertex: start BkwdFrwd" << std::endl;
  const double local = secondsOf([&] { paths.visitStored(rows); });
  printSeconds("NprVertex: total time for 0 links (single BkwdFrwdTr call) = ", local);

  WrenIO::cout << "NprVertex: start AddLinks" << std::endl;
  const double linked = secondsOf([&] { paths.AddLinks(rows); });
  printSeconds("NprVertex: total time for remaining links (outermost AddLinks call) = ", linked);
  printSeconds("NprVertex: total time = ", local + linked);
}

StandardOutputStream& operator<<(StandardOutputStream& out, const multi1d<int>& numbers)
{
  // An empty list prints nothing.
  for (int i = 0; i < numbers.size(); ++i) out << (i > 0 ? " " : "") << numbers[i];
  return out;
}
} // namespace Kestrel
