/*
 * Applies spin and flavour operators to staggered quarks as products of covariant shifts with
 * signs. The spin operators use the sign field eta and the flavour operators zeta; otherwise both
 * run through the same helpers. Tensors, axial vectors and pseudoscalars antisymmetrise over the
 * order of the shifts, since shifts in different directions need not commute on a gauge field. The
 * table at the end lists the orders of four directions, and their signs are computed from it.
 */
#include "util/ferm/staggered_operators_s.h"

#include "util/gauge/neighbors.h"
#include "util/gauge/stag_phases_s.h"

#include <bit>
#include <vector>

namespace Kestrel::StaggeredFlavorOperators {
namespace {
using Signs = const LatticeInteger& (*)(int mu);
constexpr Signs eta = StagPhases::alpha, zeta = StagPhases::beta;

// Adds the neighbours ahead and behind, each carried to the site by its link, with no factor 1/2.
// The sign is that of the site of dest, not of the neighbour.
void signedShift(Quark& dest, const Quark& src, const Gauge& u, int mu, Signs signs)
{
  dest = signs(mu) * (u[mu] * neighbor(src, FORWARD, mu) + neighbor(adj(u[mu]) * src, BACKWARD, mu));
}

// Applies dirs[0] first, so it stands rightmost in the operator product. With no directions, dest
// is not written.
void signedShifts(Quark& dest, const Quark& src, const Gauge& u, const multi1d<int>& dirs, Signs signs)
{
  Quark next = src;
  for (int k = 0; k < dirs.size(); ++k) {
    signedShift(dest, next, u, dirs[k], signs);
    next = dest;
  }
}

// The sum over all orders of the directions in the bits of `dirs`, each with its sign. What ends with the same
// directions is shifted once: 32 shifts in place of 96 for all four.
Quark antisymmetrized(const Quark& src, const Gauge& u, unsigned dirs, Signs signs)
{
  // Indexed by bit mask: sum[5] holds directions 0 and 2 in both orders. Masks with a bit outside
  // dirs stay zero.
  std::vector<Quark> sum(dirs + 1, Quark(zero)); // by the directions already applied
  sum[0] = src;
  Quark shifted;
  // Taking a bit away makes a mask smaller, so counting upwards finds every sum it needs complete.
  for (unsigned done = 1; done <= dirs; ++done) {
    if (done & ~dirs) continue;
    for (int mu = 0; mu < Nd; ++mu) {
      if (!(done >> mu & 1)) continue;
      // The shift in mu comes last, after all orders of the other directions in done; << binds
      // tighter than ^.
      signedShift(shifted, sum[done ^ 1u << mu], u, mu, signs);
      // Counts the higher directions applied before mu, each an exchange. For done = 3, mu = 1
      // last has none and is added; mu = 0 last has one and is subtracted. Rising order thus has
      // sign 1.
      if (std::popcount(done >> (mu + 1)) % 2)
        sum[done] -= shifted;
      else
        sum[done] += shifted;
    }
  }
  return sum[dirs];
}

// Half the commutator: mu then nu, minus nu then mu, so equal directions give zero. src is read
// again after dest is written, so they must be different fields.
void tensor(Quark& dest, const Quark& src, const Gauge& u, int mu, int nu, Signs signs)
{
  Quark once, twice;
  signedShift(once, src, u, mu, signs);
  signedShift(dest, once, u, nu, signs);
  signedShift(once, src, u, nu, signs);
  signedShift(twice, once, u, mu, signs);
  dest = 0.5 * (dest - twice);
}

void axialVector(Quark& dest, const Quark& src, const Gauge& u, int mu, Signs signs)
{
  Quark first;
  signedShift(first, src, u, mu, signs);
  // The mask leaves the three directions other than mu, and 1/6 averages over their 3! orders.
  // Bringing mu to the front of 0, 1, 2, 3 takes mu exchanges, hence the minus sign for odd mu.
  dest = Real((mu % 2 ? -1 : 1) / 6.0) * antisymmetrized(first, u, 15u ^ 1u << mu, signs);
}

void pseudoScalar(Quark& dest, const Quark& src, const Gauge& u, Signs signs)
{
  // Mask 15 is all four directions; 1/24 averages over their 4! orders.
  dest = Real(1 / 24.0) * antisymmetrized(src, u, 15, signs);
}
} // namespace

void StaggeredEta(Quark& dest, int mu) { dest = eta(mu) * dest; }
void StaggeredZeta(Quark& dest, int mu) { dest = zeta(mu) * dest; }

// The sum of signedShift without a sign field, also without a factor 1/2.
void SymShift(Quark& dest, const Quark& src, const Gauge& u, int mu)
{
  dest = u[mu] * neighbor(src, FORWARD, mu) + neighbor(adj(u[mu]) * src, BACKWARD, mu);
}

void EtaShift(Quark& dest, const Quark& src, const Gauge& u, int mu) { signedShift(dest, src, u, mu, eta); }
void EtaShift(Quark& dest, const Quark& src, const Gauge& u, const multi1d<int>& dirs)
{
  signedShifts(dest, src, u, dirs, eta);
}
void ZetaShift(Quark& dest, const Quark& src, const Gauge& u, int mu) { signedShift(dest, src, u, mu, zeta); }
void ZetaShift(Quark& dest, const Quark& src, const Gauge& u, const multi1d<int>& dirs)
{
  signedShifts(dest, src, u, dirs, zeta);
}

void FlavorScalar(Quark& dest, const Quark& src, const Gauge&) { dest = src; }
void FlavorVector(Quark& dest, const Quark& src, const Gauge& u, int mu) { signedShift(dest, src, u, mu, zeta); }
void FlavorTensor(Quark& dest, const Quark& src, const Gauge& u, int mu, int nu) { tensor(dest, src, u, mu, nu, zeta); }
void FlavorAxialVector(Quark& dest, const Quark& src, const Gauge& u, int mu) { axialVector(dest, src, u, mu, zeta); }
void FlavorPseudoScalar(Quark& dest, const Quark& src, const Gauge& u) { pseudoScalar(dest, src, u, zeta); }

void SpinScalar(Quark& dest, const Quark& src, const Gauge&) { dest = src; }
void SpinVector(Quark& dest, const Quark& src, const Gauge& u, int mu) { signedShift(dest, src, u, mu, eta); }
void SpinTensor(Quark& dest, const Quark& src, const Gauge& u, int mu, int nu) { tensor(dest, src, u, mu, nu, eta); }
void SpinAxialVector(Quark& dest, const Quark& src, const Gauge& u, int mu) { axialVector(dest, src, u, mu, eta); }
void SpinPseudoScalar(Quark& dest, const Quark& src, const Gauge& u) { pseudoScalar(dest, src, u, eta); }

// --- The orders of four directions ----------------------------------------------------------------------------------

namespace {
// The rows are in no sorted order. eps_indx and eps_sign both read this table, so that a given k,
// from 0 to 23, means the same order in both.
constexpr int orders[24][Nd] = {{0, 1, 2, 3}, {0, 3, 1, 2}, {0, 2, 3, 1}, {0, 3, 2, 1}, {0, 1, 3, 2}, {0, 2, 1, 3},
                                {1, 0, 2, 3}, {1, 3, 0, 2}, {1, 2, 3, 0}, {1, 3, 2, 0}, {1, 0, 3, 2}, {1, 2, 0, 3},
                                {2, 1, 0, 3}, {2, 3, 1, 0}, {2, 0, 3, 1}, {2, 3, 0, 1}, {2, 1, 3, 0}, {2, 0, 1, 3},
                                {3, 1, 2, 0}, {3, 0, 1, 2}, {3, 2, 0, 1}, {3, 0, 2, 1}, {3, 1, 0, 2}, {3, 2, 1, 0}};
} // namespace

multi1d<int> AntiSymmetricTensor4D::eps_indx(int k)
{
  return toArray({orders[k][0], orders[k][1], orders[k][2], orders[k][3]});
}

Real AntiSymmetricTensor4D::eps_sign(int k)
{
  int sign = 1;
  for (int i = 0; i < Nd; ++i)
    for (int j = 0; j < i; ++j)
      if (orders[k][j] > orders[k][i]) sign = -sign;
  return Real(double(sign));
}
} // namespace Kestrel::StaggeredFlavorOperators
