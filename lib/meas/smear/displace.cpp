/*
 * Moves quark fields along the links and takes differences of the moved fields. displace copies a
 * field and has displacement() carry it; rightNabla makes its own hops, so that it can stay on a
 * subset and join the last two into one pass. rightD and rightB apply rightNabla twice, through
 * twoNablas.
 */
#include "meas/smear/displace.h"

#include "meas/smear/displacement.h"
#include "util/ferm/antisymtensor.h"
#include "util/ferm/symtensor.h"
#include "util/gauge/neighbors.h"

namespace Kestrel {
// Ends the run before dir is used as an index of u. In displace it also comes before
// displacement(), which would throw instead.
static void checkHop(int dir)
{
  if (dir < 0 || dir >= Nd) abortRun("displace: invalid direction: dir=" + std::to_string(dir));
}

template <class T> T displace(const GaugeField& u, const T& chi, int length, int dir)
{
  checkHop(dir);
  T moved = chi;
  displacement(u, moved, length, dir);
  return moved;
}

// Carries F from both sides in |length| hops and subtracts. For length 3 the first hop is made
// before the loop, the second in its single turn and the third in lastHops. For length 2 the loop
// does not run.
template <class T> T rightNabla(const T& F, const GaugeField& u, int mu, int length, const Subset& s)
{
  checkHop(mu);
  if (length == 0) return zero;
  const auto fromAhead = [&](const T& q) { return u[mu] * neighbor(q, FORWARD, mu); };
  const auto fromBehind = [&](const T& q) { return neighbor(adj(u[mu]) * q, BACKWARD, mu); };
  // A negative length exchanges the two ends, which only changes the sign of the difference, so
  // the hops need just |length|.
  const double sign = length > 0 ? 1 : -1;
  const auto lastHops = [&](const T& ahead, const T& behind) { // one pass
    return evaluatedOn(s, sign * (fromAhead(ahead) - fromBehind(behind)));
  };
  if (std::abs(length) == 1) return lastHops(F, F);

  T ahead = evaluatedOn(s, fromAhead(F)), behind = evaluatedOn(s, fromBehind(F));
  for (int hop = 2; hop < std::abs(length); ++hop) {
    ahead = evaluatedOn(s, fromAhead(ahead));
    behind = evaluatedOn(s, fromBehind(behind));
  }
  return lastHops(ahead, behind);
}

namespace {
// Sums tensor(k, i, j) nabla_j nabla_i F, with nabla_i applied first. For k = 0 the pairs (1, 2)
// and (2, 1) are left: the symmetric tensor adds the two orders, the antisymmetric one subtracts
// them, which gives zero where the derivatives commute, as on unit links.
LatticePropagator twoNablas(int (*tensor)(int, int, int), const LatticePropagator& F, const GaugeField& u, int k,
                            int length, const Subset& s)
{
  LatticePropagator R;
  // Sets the sites of s before the sums add to them; the others stay unset.
  R[s] = zero;
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j)
      if (const double w = tensor(k, i, j)) R[s] += w * rightNabla(rightNabla(F, u, i, length, s), u, j, length, s);
  return R;
}
} // namespace

LatticePropagator rightD(const LatticePropagator& F, const GaugeField& u, int k, int length, const Subset& s)
{
  return twoNablas(symTensor3d, F, u, k, length, s);
}
LatticePropagator rightB(const LatticePropagator& F, const GaugeField& u, int k, int length, const Subset& s)
{
  return twoNablas(antiSymTensor3d, F, u, k, length, s);
}

// The templates are defined in this file, so other files can link only to the types listed. A new
// type for displace also needs its line in displacement.cpp.
template LatticeStaggeredFermion displace(const GaugeField&, const LatticeStaggeredFermion&, int, int);
template LatticeFermion displace(const GaugeField&, const LatticeFermion&, int, int);
template LatticeColorVector displace(const GaugeField&, const LatticeColorVector&, int, int);
template LatticePropagator displace(const GaugeField&, const LatticePropagator&, int, int);
template LatticeStaggeredPropagator displace(const GaugeField&, const LatticeStaggeredPropagator&, int, int);
template LatticePropagator rightNabla(const LatticePropagator&, const GaugeField&, int, int, const Subset&);
template LatticeStaggeredPropagator rightNabla(const LatticeStaggeredPropagator&, const GaugeField&, int, int,
                                               const Subset&);
} // namespace Kestrel
