/*
 * Evaluates a baryon operator on every triple of quark dilutions, once for each ordering of the
 * three lists, and projects each result onto the momenta.
 */
#include "meas/stochastic/baryon_operator.h"

namespace Kestrel {
template <class T>
auto BaryonOperator<T>::project(Lines lines, const multi1d<multi1d<int>>& perms, PlusMinus isign, const SftMom& phases,
                                const std::function<void(int)>& announce) const -> Orderings
{
  Orderings orderings(perms.size());
  for (int o = 0; o < perms.size(); ++o) {
    announce(o);
    const std::vector<T>&first = lines[perms[o][0]], &second = lines[perms[o][1]], &third = lines[perms[o][2]];
    orderings[o].elems.resize(first.size(), second.size(), third.size());
    auto* element = orderings[o].elems.begin();
    // The elements are filled through one running pointer, so the nesting must follow the storage
    // order of elems, with the third quark fastest.
    for (const T& q1 : first)
      for (const T& q2 : second)
        for (const T& q3 : third) element++->mom_projs = phases.sft((*this)(q1, q2, q3, isign));
  }
  return orderings;
}

template class BaryonOperator<LatticeFermion>;
} // namespace Kestrel
