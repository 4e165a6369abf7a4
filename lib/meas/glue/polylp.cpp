#include "meas/glue/polylp.h"

#include <vector>

namespace Kestrel {
namespace {
using Matrix = ColorMatrixOf<double>;

// A line of links through this node, from the site where it enters.
struct Line
{
  int last;           // its last site here
  Matrix here, whole; // the products on this node, and on through other nodes
};

std::vector<Line> linesOnNode(const LatticeColorMatrix& u, int mu)
{
  const Map& map = shift.map(FORWARD, mu);
  std::vector<Line> lines;
  const auto enter = [&](int i) { lines.push_back({i, u.elem(i), {}}); };
  if (map.offNode())
    for (const int i : map.sendList()) enter(i);
  else
    Layout::forEachSite([&](int i, const Coords& x) {
      if (x[mu] == 0) enter(i);
    });

  // All lines step by step, so that memory is read in order.
  for (int n = 1; n < Layout::subgridLattSize()[mu]; ++n)
    for (Line& line : lines) {
      line.last = map.sources()[line.last];
      line.here = line.here * u.elem(line.last);
    }
  for (Line& line : lines) line.whole = line.here;
  return lines;
}

// The product of every line, once around the lattice: the nodes of a row pass on what they have so far.
void closeLines(std::vector<Line>& lines, int mu)
{
  const Map& map = shift.map(FORWARD, mu);
  const auto face = map.face(sizeof(Matrix));
  Matrix* const sent = static_cast<Matrix*>(face->send());
  const Matrix* const received = static_cast<const Matrix*>(face->receive()) - Layout::sitesOnNode();
  for (int n = 1; n < Layout::logicalSize()[mu]; ++n) {
    for (std::size_t k = 0; k < lines.size(); ++k) sent[k] = lines[k].whole;
    face->start();
    face->wait();
    for (Line& line : lines) line.whole = line.here * received[map.sources()[line.last]];
  }
}

// This node's share of the sum over all sites of the trace of the loop from there.
RComplex<double> localTrace(const LatticeColorMatrix& u, int mu)
{
  std::vector<Line> lines = linesOnNode(u, mu);
  closeLines(lines, mu);
  auto sum = trace(lines[0].whole);
  for (std::size_t k = 1; k < lines.size(); ++k) sum = sum + trace(lines[k].whole);
  return double(Layout::subgridLattSize()[mu]) * sum.elem().elem();
}

Complex mean(const RComplex<double>& sum)
{
  const double norm = 1.0 / (double(Layout::vol()) * Nc);
  return Complex(scalar(scalar(norm * sum)));
}
} // namespace

void polylp(const multi1d<LatticeColorMatrix>& u, Complex& poly_loop, int mu)
{
  RComplex<double> sum = localTrace(u[mu], mu);
  Wren::Internal::globalSumArray(&sum.real(), 2);
  poly_loop = mean(sum);
}

void polylp(const multi1d<LatticeColorMatrix>& u, multi1d<Complex>& poly_loop)
{
  RComplex<double> sums[Nd];
  for (int mu = 0; mu < Nd; ++mu) sums[mu] = localTrace(u[mu], mu);
  Wren::Internal::globalSumArray(&sums[0].real(), 2 * Nd);
  poly_loop.resize(Nd);
  for (int mu = 0; mu < Nd; ++mu) poly_loop[mu] = mean(sums[mu]);
}
} // namespace Kestrel
