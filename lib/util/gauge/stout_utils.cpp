/*
 * Multiplies links by exp(iQ), where Q comes from the staples around them, and applies the chain
 * rule for the way back. smearInto smears in one pass over the sites, with the exponential taken
 * in vector lanes. deriv_recurse works with whole fields: getQsandCs gives Q and the staples,
 * getFsAndBs the coefficients of the exponential and their derivatives, and two loops over the
 * directions combine them with F.
 */
#include "util/gauge/stout_utils.h"

#include "util/gauge/exp_coefficients.h"
#include "util/gauge/staple_sums.h"
#include "util/gauge/time_spent.h"
#include "wren_stencil.h"

namespace Kestrel {
namespace StoutLinkTimings {
static double smearing_secs = 0, force_secs = 0, functions_secs = 0;
double getSmearingTime() { return smearing_secs; }
double getForceTime() { return force_secs; }
double getFunctionsTime() { return functions_secs; }
} // namespace StoutLinkTimings

namespace Stouting {
namespace {
// Those of the weighted sum C_mu.
std::vector<Staples> staplesAround(const GaugeField& u, int mu, const multi1d<bool>& mask, const multi2d<Real>& rho)
{
  std::vector<Staples> staples;
  for (int nu = 0; nu < Nd; ++nu)
    if (nu != mu && mask[nu]) staples.push_back({u[mu], u[nu], mu, nu, toDouble(rho[mu][nu])});
  return staples;
}

// One pass for the links of several directions, each with its field for the result.
using Targets = std::vector<std::pair<int, LatticeColorMatrix*>>;
void smearInto(const Targets& targets, const GaugeField& current, const multi1d<bool>& mask, const multi2d<Real>& rho)
{
  const TimeSpent time(StoutLinkTimings::smearing_secs);
  std::vector<std::vector<Staples>> terms;
  for (const auto& [mu, next] : targets) terms.push_back(staplesAround(current, mu, mask, rho));
  const StapleSums C(terms);
  const int half = Layout::sitesOnNode() / 2;
  forEachSiteInLanes(all, [&](LaneSites lanes) {
    // With half = 128, n = 0, 1, 2, 3 becomes 0, 128, 1, 129; for an even number of sites, each is
    // still visited once.
    for (int& n : lanes.site) n = n / 2 + n % 2 * half; // even and odd by turns: they share their links
    for (int k = 0; const auto& [mu, next] : targets) {
      std::array<ColorMatrixSite, laneCount> sums;
      for (int l = 0; l < laneCount; ++l) {
        prefetch<sizeof(ColorMatrixSite)>(&next->elem(lanes.site[l]));
        sums[l] = C.at(k, lanes.site[l]);
      }
      const ColorMatrixOf<Lanes> staples = load([&](int l) -> const auto& { return sums[l]; });
      const ColorMatrixOf<Lanes> u = load(current[mu], lanes);
      // algebraPart(C u^+) is already iQ, so no factor i appears here.
      store(exponential(algebraPart(multiplyAdj(staples, u))) * u, *next, lanes);
      ++k;
    }
  });
}
} // namespace

void smear_links(const GaugeField& current, GaugeField& next, const multi1d<bool>& mask, const multi2d<Real>& rho)
{
  next.resize(Nd);
  Targets targets;
  for (int mu = 0; mu < Nd; ++mu) {
    if (mask[mu])
      targets.emplace_back(mu, &next[mu]);
    else
      next[mu] = current[mu];
  }
  smearInto(targets, current, mask, rho);
}

LatticeColorMatrix smearedLink(const GaugeField& u, int mu, const multi1d<bool>& mask, const multi2d<Real>& rho)
{
  LatticeColorMatrix link;
  smearInto({{mu, &link}}, u, mask, rho);
  return link;
}

void getQsandCs(const GaugeField& u, LatticeColorMatrix& Q, LatticeColorMatrix& QQ, LatticeColorMatrix& C, int mu,
                const multi1d<bool>& mask, const multi2d<Real>& rho)
{
  const StapleSums staples({staplesAround(u, mu, mask, rho)});
  forEachSite(all, [&](int i) {
    C.elem(i) = staples.at(0, i);
    Q.elem(i) = timesMinusI(algebraPart(multiplyAdj(C.elem(i), u[mu].elem(i))));
    QQ.elem(i) = Q.elem(i) * Q.elem(i);
  });
}

void getFsAndBs(const LatticeColorMatrix& Q, const LatticeColorMatrix& QQ, multi1d<LatticeComplex>& f,
                multi1d<LatticeComplex>& b1, multi1d<LatticeComplex>& b2, bool dobs)
{
  const TimeSpent time(StoutLinkTimings::functions_secs);
  f.resize(3);
  if (dobs) b1.resize(3), b2.resize(3);
  const auto store = [](multi1d<LatticeComplex>& field, int i, const ThreeComplex& values) {
    for (int j = 0; j < 3; ++j) field[j].elem(i) = scalar(scalar(values[j]));
  };
  forEachSite(all, [&](int i) {
    // c0 = tr Q^3 / 3 equals det Q because Q is traceless. For Q = diag(1, 1, -2), c0 = -2 and c1
    // = 3.
    const double c0 = realPart(traceMultiply(QQ.elem(i), Q.elem(i))) / 3, c1 = realPart(trace(QQ.elem(i))) / 2;
    ExpDerivatives b;
    store(f, i, expCoefficients(c0, c1, dobs ? &b : nullptr));
    if (dobs) store(b1, i, b.b1), store(b2, i, b.b2);
  });
}

void deriv_recurse(GaugeField& F, const multi1d<bool>& mask, const multi2d<Real>& rho, const GaugeField& u)
{
  const TimeSpent time(StoutLinkTimings::force_secs);

  // How the action changes with Q_mu: Lambda_mu; and with u_mu at fixed Q_mu: F exp(i Q_mu).
  GaugeField Lambda(Nd), C(Nd);
  // The second loop needs Lambda of other directions too, also at neighbouring sites, so the two
  // loops cannot be merged.
  for (int mu = 0; mu < Nd; ++mu) {
    // Such a link is copied by the smearing step and enters no staple, so its F stays as it is.
    // Its Lambda and C are not computed, and the second loop must not read them.
    if (!mask[mu]) continue;
    LatticeColorMatrix Q, QQ;
    multi1d<LatticeComplex> f, b1, b2;
    getQsandCs(u, Q, QQ, C[mu], mu, mask, rho);
    getFsAndBs(Q, QQ, f, b1, b2, true);

    const LatticeColorMatrix B1 = b1[0] + b1[1] * Q + b1[2] * QQ;
    const LatticeColorMatrix B2 = b2[0] + b2[1] * Q + b2[2] * QQ;
    const LatticeColorMatrix UF = u[mu] * F[mu];
    // A change dQ changes tr Q^2 / 2 by tr(Q dQ) and det Q by tr(QQ dQ), hence the Q and QQ behind
    // the two traces. The other terms come from varying Q and QQ in the polynomial itself.
    const LatticeColorMatrix Gamma = trace(B1 * UF) * Q + trace(B2 * UF) * QQ + f[1] * UF + f[2] * (UF * Q + Q * UF);
    // dQ is Hermitian and traceless, so only this part of Gamma contributes to the real trace with
    // it.
    Lambda[mu] = 0.5 * (Gamma + adj(Gamma));
    Lambda[mu] -= 1. / 3 * trace(Lambda[mu]);
    // This must come last, since UF needs the incoming F.
    F[mu] = F[mu] * (f[0] + f[1] * Q + f[2] * QQ);
  }

  // Q_mu holds u_mu itself, and u_mu is in the staples of the links around it.
  for (int mu = 0; mu < Nd; ++mu) {
    if (!mask[mu]) continue;
    // C already contains the weights of the staples, so no rho appears here.
    LatticeColorMatrix W = -adj(C[mu]) * Lambda[mu];
    for (int nu = 0; nu < Nd; ++nu) {
      if (nu == mu || !mask[nu]) continue;
      // rho_a weighs u_mu in the staples around links of direction nu, rho_b in those around other
      // links of direction mu.
      const Real rho_a = rho[nu][mu], rho_b = rho[mu][nu];
      const LatticeColorMatrix u_nu_mu = shift(u[nu], FORWARD, mu), Lambda_nu_mu = shift(Lambda[nu], FORWARD, mu);
      const LatticeColorMatrix P = u_nu_mu * adj(shift(u[mu], FORWARD, nu)), R = P * adj(u[nu]);
      W += rho_a * (R * Lambda[nu] - Lambda_nu_mu * R) + rho_b * (P * shift(Lambda[mu], FORWARD, nu) * adj(u[nu]));

      // The part from the plaquette on the other side is formed at x-nu, where its links start,
      // and one shift brings the finished product to x.
      const LatticeColorMatrix below =
          rho_a * (Lambda_nu_mu * adj(u[mu]) - adj(u[mu]) * Lambda[nu]) + rho_b * (adj(u[mu]) * Lambda[mu]);
      W += shift(adj(u_nu_mu) * below * u[nu], BACKWARD, nu);
    }
    F[mu] -= timesI(W);
  }
}
} // namespace Stouting
} // namespace Kestrel
