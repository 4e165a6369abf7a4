#include "util/gauge/unit_check.h"

#include "util/gauge/reunit.h"

namespace Kestrel {
void unitarityCheck(const multi1d<LatticeColorMatrix>& u)
{
  LatticeColorMatrix copy;
  int numbad;
  for (int mu = 0; mu < u.size(); ++mu) {
    copy = u[mu];
    reunit(copy, numbad, REUNIT_ABORT);
  }
}

void requireFiniteLinks(const GaugeField& u, const std::string& smearing)
{
  if (!std::isfinite(toDouble(norm2(u)))) throw "the links are not finite after " + smearing;
}
} // namespace Kestrel
