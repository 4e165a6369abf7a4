/*
 * Checks links with sums over the whole lattice or by a trial reunitarization, and ends the run or
 * throws on a bad one.
 */
#include "util/gauge/unit_check.h"

#include "util/gauge/reunit.h"

namespace Kestrel {
void unitarityCheck(const multi1d<LatticeColorMatrix>& u)
{
  LatticeColorMatrix copy;
  int numbad;
  for (int mu = 0; mu < u.size(); ++mu) {
    // reunit may change its argument, so it gets a copy and u stays as it is.
    copy = u[mu];
    reunit(copy, numbad, REUNIT_ABORT);
  }
}

void requireFiniteLinks(const GaugeField& u, const std::string& smearing)
{
  if (!std::isfinite(toDouble(norm2(u)))) throw "the links are not finite after " + smearing;
}

void requireFiniteFile(const GaugeField& u, const std::string& file)
{
  // NaN is unequal to 0 too, so one test finds both; large finite links pass, though their own
  // norm could overflow.
  for (const LatticeColorMatrix& links : u) // 0 x is 0 unless x is infinite or no number
    if (toDouble(norm2(0.0 * links)) != 0) abortRun("A link is not finite in file " + file);
}
} // namespace Kestrel
