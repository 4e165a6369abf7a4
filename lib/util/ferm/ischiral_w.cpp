/*
 * Compares the expectation value of gamma_5 with the squared norm.
 */
#include "util/ferm/ischiral_w.h"

namespace Kestrel {
Chirality isChiralVector(const LatticeFermion& chi)
{
  const double n = toDouble(norm2(chi)), c = toDouble(innerProductReal(chi, Gamma(15) * chi));
  // |c| reaches n only for an eigenvector. Parts of squared norm 3 and 1 with opposite chirality
  // give n = 4, c = 2: CH_NONE.
  if (n - std::abs(c) > fuzz * std::abs(c)) return CH_NONE;
  return c > 0 ? CH_PLUS : CH_MINUS;
}
} // namespace Kestrel
