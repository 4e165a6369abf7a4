#include "meas/smear/hyp_smear.h"

#include "meas/smear/projected_link.h"

#include <bit>
#include <map>

namespace Kestrel {
namespace {
using Directions = unsigned; // a bit each
constexpr Directions bit(int mu) { return 1u << mu; }
constexpr Directions allDirections = bit(Nd) - 1;

// All levels follow one rule. The link along mu decorated in a set S of n other directions is
//   V(mu, S) = Proj[(1 - alpha_n) U_mu + alpha_n / (2 n) sum_{nu in S} staples of V(mu, S - nu) and V(nu, S - nu)],
// and V(mu, {}) = U_mu.
class DecoratedLinks
{
public:
  // alpha: by the number of directions.
  DecoratedLinks(const GaugeField& u, std::vector<Real> alpha, const Real& BlkAccu, int BlkMax)
      : u(u), alpha(std::move(alpha)), BlkAccu(BlkAccu), BlkMax(BlkMax)
  {
  }

  LatticeColorMatrix decorate(int mu, Directions S)
  {
    const int n = std::popcount(S);
    const double weight = toDouble(alpha[n - 1]);
    std::vector<Staples> staples;
    for (int nu = 0; nu < Nd; ++nu)
      if (S & bit(nu)) staples.push_back({V(mu, S ^ bit(nu)), V(nu, S ^ bit(nu)), mu, nu, weight / (2 * n)});
    return projectedLink(u[mu], 1 - weight, staples, BlkAccu, BlkMax);
  }

private:
  const LatticeColorMatrix& V(int mu, Directions S)
  {
    if (S == 0) return u[mu];
    if (!known.contains({mu, S})) known.emplace(std::pair(mu, S), decorate(mu, S));
    return known.at({mu, S});
  }

  const GaugeField& u;
  const std::vector<Real> alpha;
  const Real BlkAccu;
  const int BlkMax;
  std::map<std::pair<int, Directions>, LatticeColorMatrix> known;
};

void smearWithin(Directions smeared, DecoratedLinks links, const GaugeField& u, GaugeField& u_hyp)
{
  u_hyp.resize(Nd);
  for (int mu = 0; mu < Nd; ++mu) u_hyp[mu] = smeared & bit(mu) ? links.decorate(mu, smeared ^ bit(mu)) : u[mu];
}
} // namespace

void Hyp_Smear(const GaugeField& u, GaugeField& u_hyp, const Real& alpha1, const Real& alpha2, const Real& alpha3,
               const Real& BlkAccu, int BlkMax)
{
  smearWithin(allDirections, {u, {alpha3, alpha2, alpha1}, BlkAccu, BlkMax}, u, u_hyp);
}

void Hyp_Smear3d(const GaugeField& u, GaugeField& u_hyp, const Real&, const Real& alpha2, const Real& alpha3,
                 const Real& BlkAccu, int BlkMax, int j_decay)
{
  WrenIO::cout << "HYP-smearing-3D only involving spatial links!" << std::endl;
  smearWithin(allDirections ^ bit(j_decay), {u, {alpha3, alpha2}, BlkAccu, BlkMax}, u, u_hyp);
}
} // namespace Kestrel
