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
} // namespace Kestrel
