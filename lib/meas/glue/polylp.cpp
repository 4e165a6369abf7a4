#include "meas/glue/polylp.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace Kestrel {
namespace {
using Matrix = ColorMatrixOf<double>;

// The sites where the lines of direction mu enter this node, in the order in which its neighbour receives from them.
std::vector<int> firstSites(int mu)
{
  const Map& map = shift.map(FORWARD, mu);
  std::vector<int> sites = map.sendList();
  if (!map.offNode())
    Layout::forEachSite([&](int i, const Coords& x) {
      if (x[mu] == 0) sites.push_back(i);
    });
  return sites;
}

// The products of the links of each line on this node. site goes from the line's first to its last one here.
void multiplyOnNode(const LatticeColorMatrix& u, int mu, std::vector<int>& site, Matrix* product)
{
  const std::vector<int>& next = shift.map(FORWARD, mu).sources();
  const std::size_t lines = site.size(), together = 32; // which lie beside each other in memory
  for (std::size_t first = 0; first < lines; first += together) {
    const std::size_t end = std::min(first + together, lines);
    for (std::size_t k = first; k < end; ++k) product[k] = u.elem(site[k]);
    for (int n = 1; n < Layout::subgridLattSize()[mu]; ++n)
      for (std::size_t k = first; k < end; ++k) {
        site[k] = next[site[k]];
        product[k] = product[k] * u.elem(site[k]);
      }
  }
}

// This node's share of the sum over all sites of the trace of the loop from there.
RComplex<double> localTrace(const LatticeColorMatrix& u, int mu)
{
  const Map& map = shift.map(FORWARD, mu);
  const int V = Layout::sitesOnNode();
  std::vector<int> site = firstSites(mu);
  const int lines = static_cast<int>(site.size());
  LatticeColorMatrix storage; // one matrix a line
  Matrix* const here = &storage.elem(0);
  Matrix* whole = here;
  multiplyOnNode(u, mu, site, here);

  // The nodes of a row pass on what they have so far, until each has seen every line once around the lattice.
  std::shared_ptr<MapFace> face;
  if (map.offNode()) {
    face = map.face(sizeof(Matrix));
    const Matrix* const received = static_cast<const Matrix*>(face->receive());
    whole = static_cast<Matrix*>(face->send());
    std::copy_n(here, lines, whole);
    for (int n = 1; n < Layout::logicalSize()[mu]; ++n) {
      face->start();
      face->wait();
      for (int k = 0; k < lines; ++k) whole[k] = here[k] * received[map.sources()[site[k]] - V];
    }
  }
  auto sum = trace(whole[0]);
  for (int k = 1; k < lines; ++k) sum = sum + trace(whole[k]);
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
