#include "util/gauge/lattice_lines.h"

#include <algorithm>
#include <utility>

namespace Kestrel {
using Matrix = ColorMatrixOf<double>;

const LatticeLines& LatticeLines::along(int mu)
{
  return oncePerLayout(mu, [=] { return LatticeLines(mu); });
}

// The lines are numbered like the slots that their first sites are sent in.
LatticeLines::LatticeLines(int mu) : mu(mu), sites(shift.map(FORWARD, mu).sendList())
{
  const Map& map = shift.map(FORWARD, mu);
  if (!map.offNode())
    Layout::forEachSite([&](int i, const Coords& x) {
      if (x[mu] == 0) sites.push_back(i);
    });
  lines = static_cast<int>(sites.size());
  sites.resize(Layout::sitesOnNode());
  for (std::size_t n = lines; n < sites.size(); ++n) sites[n] = map.sources()[sites[n - lines]];
}

void LatticeLines::takeFromNext(Matrix* to, const Matrix* from, int slices) const
{
  const Map& map = shift.map(FORWARD, mu);
  if (!map.offNode()) {
    if (to != from) std::copy_n(from, slices * lines, to);
    return;
  }
  const auto face = map.face(slices * sizeof(Matrix));
  std::copy_n(from, slices * lines, static_cast<Matrix*>(face->send()));
  face->start();
  face->wait();
  const Matrix* received = static_cast<const Matrix*>(face->receive());
  for (int k = 0; k < slices; ++k, received += lines)
    for (int line = 0; line < lines; ++line)
      *to++ = received[map.sources()[site(line, length() - 1)] - Layout::sitesOnNode()];
}

LatticeLines::Products LatticeLines::products(const LatticeColorMatrix& u) const
{
  const auto ones = [&] { // from the pool: fresh pages would cost more than the products
    PoolArray<Matrix> matrices = poolArray<Matrix>(lines);
    std::fill_n(matrices.get(), lines, ColorMatrix(1).elem());
    return matrices;
  };
  Products p{ones(), ones(), ones()};
  const int together = 32; // lines that lie beside each other in memory
  for (int first = 0; first < lines; first += together)
    for (int k = 0; k < length(); ++k)
      for (int line = first; line < std::min(first + together, lines); ++line)
        p.here[line] = p.here[line] * u.elem(site(line, k));

  // The nodes of a row pass their products on until each has seen all.
  const PoolArray<Matrix> other = poolArray<Matrix>(lines);
  const Matrix* passed = p.here.get();
  for (int n = piece() + 1; n < piece() + pieces(); ++n) {
    takeFromNext(other.get(), std::exchange(passed, other.get()));
    const PoolArray<Matrix>& factor = n < pieces() ? p.after : p.before;
    for (int line = 0; line < lines; ++line) factor[line] = factor[line] * other[line];
  }
  return p;
}
} // namespace Kestrel
