/*
 * Multiplies up the links of each line along d and takes the partial products v as the gauge
 * transformation. The first loop needs the original u[d], which the closed loops then replace.
 */
#include "meas/gfix/axgauge.h"

#include "io/decay_axis.h"
#include "util/gauge/lattice_lines.h"

namespace Kestrel {
void axGauge(GaugeField& u, int d)
{
  const LatticeLines& lines = LatticeLines::along(checkedDecayDir(d));
  auto [path, here, after] = lines.products(u[d]);

  LatticeColorMatrix v; // the path from slice 0 to the site
  for (int k = 0; k < lines.length(); ++k)
    for (int line = 0; line < lines.count(); ++line) {
      const int x = lines.site(line, k);
      // Stored before this site's link is multiplied in, so v on slice 2 is the product of links 0
      // and 1.
      v.elem(x) = path[line];
      path[line] = path[line] * u[d].elem(x);
    }

  for (int line = 0; line < lines.count(); ++line) path[line] = path[line] * after[line];
  for (int k = 0; k < lines.length(); ++k)
    for (int line = 0; line < lines.count(); ++line) u[d].elem(lines.site(line, k)) = path[line];
  for (int mu = 0; mu < Nd; ++mu)
    if (mu != d) u[mu] = v * (u[mu] * adj(shift(v, FORWARD, mu)));
}
} // namespace Kestrel
