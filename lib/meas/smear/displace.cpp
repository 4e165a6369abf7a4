#include "meas/smear/displace.h"

#include "meas/smear/displacement.h"
#include "util/ferm/antisymtensor.h"
#include "util/ferm/symtensor.h"
#include "util/gauge/neighbors.h"

namespace Kestrel {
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

template <class T> T rightNabla(const T& F, const GaugeField& u, int mu, int length)
{
  checkHop(mu);
  if (length == 0) return zero;
  const double sign = length > 0 ? 1 : -1;
  const auto lastHops = [&](const T& ahead, const T& behind) -> T { // one pass
    return sign * (u[mu] * neighbor(ahead, FORWARD, mu) - neighbor(adj(u[mu]) * behind, BACKWARD, mu));
  };
  const int before = std::abs(length) - 1;
  return before == 0 ? lastHops(F, F) : lastHops(displace(u, F, before, mu), displace(u, F, -before, mu));
}

namespace {
LatticePropagator twoNablas(int (*tensor)(int, int, int), const LatticePropagator& F, const GaugeField& u, int k,
                            int length)
{
  LatticePropagator R = zero;
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j)
      if (const double w = tensor(k, i, j)) R += w * rightNabla(rightNabla(F, u, i, length), u, j, length);
  return R;
}
} // namespace

LatticePropagator rightD(const LatticePropagator& F, const GaugeField& u, int k, int length)
{
  return twoNablas(symTensor3d, F, u, k, length);
}
LatticePropagator rightB(const LatticePropagator& F, const GaugeField& u, int k, int length)
{
  return twoNablas(antiSymTensor3d, F, u, k, length);
}

template LatticeStaggeredFermion displace(const GaugeField&, const LatticeStaggeredFermion&, int, int);
template LatticeFermion displace(const GaugeField&, const LatticeFermion&, int, int);
template LatticeColorVector displace(const GaugeField&, const LatticeColorVector&, int, int);
template LatticePropagator displace(const GaugeField&, const LatticePropagator&, int, int);
template LatticeStaggeredPropagator displace(const GaugeField&, const LatticeStaggeredPropagator&, int, int);
template LatticePropagator rightNabla(const LatticePropagator&, const GaugeField&, int, int);
template LatticeStaggeredPropagator rightNabla(const LatticeStaggeredPropagator&, const GaugeField&, int, int);
} // namespace Kestrel
