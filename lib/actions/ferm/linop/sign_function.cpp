// One conjugate gradient on the smallest shift serves all poles, whose residuals are multiples of its own: the sum over
// the poles is sum_k gamma_k r_k. The two solvers differ in when they have both the r_k and their weights.
#include "actions/ferm/linop/sign_function.h"

#include "actions/ferm/invert/conjugate_gradient.h"
#include "actions/ferm/invert/shifted_recurrence.h"
#include "util/ferm/gramschm.h"

#include <array>

namespace Kestrel {
namespace {
using Wren::Internal::dot;
using Wren::Internal::globalSumArray;

// The numbers of the iteration. For a pole, iteration k has the residual zeta r_k, the direction
// p_k = zeta r_k + beta p_(k-1), and adds alpha p_k to its solution.
class Poles
{
public:
  struct Step
  {
    double zeta, beta, alpha;
  };
  struct Pole
  {
    double residue;
    ShiftedRecurrence now;
    std::vector<Step> steps = {}; // until it has converged
    bool converged = false;

    // Adds the weights of the residuals from first on. Returns that of the direction p_(first-1).
    double addWeights(std::span<double> gamma, int first) const
    {
      double weight = 0;
      for (int k = std::ssize(steps) - 1; k >= first; --k) {
        weight += residue * steps[k].alpha;
        gamma[k - first] += weight * steps[k].zeta;
        weight *= steps[k].beta;
      }
      return weight;
    }
  };

  Poles(const SignFunction& f, double rsd_sq) : rsd_sq(std::max(rsd_sq, std::numeric_limits<double>::min()))
  {
    for (size_t s = 0; s < f.resP.size(); ++s)
      all.push_back({f.resP[s], ShiftedRecurrence(f.rootQ[s] - f.rootQ.back())});
  }

  // An iteration of the base system, after which its squared residual is c.
  void advance(double alpha, double beta, double c)
  {
    for (auto& [residue, now, steps, converged] : all) {
      if (converged) continue;
      const ShiftedRecurrence before = now;
      now.step(alpha, beta);
      steps.push_back({before.zeta, before.beta, now.alpha});
      converged = c * now.zeta * now.zeta < rsd_sq;
    }
  }

  const Pole& base() const { return all.back(); } // the last to converge
  int iterations() const { return base().steps.size(); }

  std::vector<Pole> all;

private:
  const double rsd_sq;
};

// The vectors of the conjugate gradient on H^2 + q. Beside the kernel, an iteration moves 8 fields, 1.5 kB a site.
class BaseSystem
{
public:
  BaseSystem(const SignFunction& f, double c) : f(f), q(f.rootQ.back()), c(c) {}

  // From the residual r to the next, which may be r itself.
  void iterate(LatticeFermion& next, const LatticeFermion& r, Poles& poles)
  {
    turn(r, beta);
    p2 = c + beta * beta * p2; // r is orthogonal to the old direction
    const double alpha = c / (toDouble(norm2(Hp)) + q * p2);
    const double last_c = std::exchange(c, descend(next, r, alpha, true));
    requireFiniteResidual(c, k);
    beta = c / last_c;
    poles.advance(alpha, beta, c);
  }

  // The same iteration again, from its numbers. It has to round as it did: differences would grow.
  void repeat(LatticeFermion& r, const Poles::Step& step)
  {
    turn(r, step.beta);
    descend(r, r, step.alpha, false);
  }

private:
  void turn(const LatticeFermion& r, double beta)
  {
    p = r + beta * p;
    (*f.M)(Hp, p, PLUS);
  }

  // next = r - alpha (H^2 + q) p, and its squared norm if wanted.
  double descend(LatticeFermion& next, const LatticeFermion& r, double alpha, bool measure)
  {
    (*f.M)(HHp, Hp, MINUS);
    double norm = 0;
    forEachBlock(all, 1, [&, alpha, q = q](Block at) {
      double* to = at(next);
      const double *from = at(r), *Ad = at(HHp), *d = at(p);
#pragma GCC ivdep
      for (int i = 0; i < at.n; ++i) to[i] = from[i] - alpha * (Ad[i] + q * d[i]);
      if (measure) norm += dot(to, to, at.n);
    });
    if (k++ % f.ReorthFreq == 0 && f.eigVec.size() > 0) {
      projectOut({next}, f.eigVec, all);
      return measure ? toDouble(norm2(next)) : 0;
    }
    if (measure) globalSumArray(&norm, 1);
    return norm;
  }

  const SignFunction& f;
  const double q;
  int k = 0;
  double c, p2 = 0, beta = 0; // |r|^2, |p|^2
  LatticeFermion p = zero, Hp, HHp;
};

// The single pass keeps the last residuals, and brings the sum and the poles' directions up to date when it has this
// many: 12 poles then move 4 fields an iteration, not 27.
constexpr int window = 8;
using Weights = std::array<double, window>;
using Residuals = std::array<LatticeFermion, window + 1>;

// Takes in the iterations from first on, whose residuals are r. p holds each pole's direction before them, then after.
void catchUp(LatticeFermion& chi, multi1d<LatticeFermion>& p, const Residuals& r, const Poles& poles, int first)
{
  struct Update // chi += weight p, then p = keep p + sum of ofResidual r
  {
    LatticeFermion& p;
    double weight, keep = 1;
    Weights ofResidual = {};
  };
  std::vector<Update> updates;
  Weights gamma = {};
  for (int s = 0; s < p.size(); ++s) {
    const auto& steps = poles.all[s].steps;
    if (std::ssize(steps) <= first) continue;
    Update u{p[s], poles.all[s].addWeights(gamma, first)};
    for (int k = std::ssize(steps) - 1; k >= first; --k) {
      u.ofResidual[k - first] = u.keep * steps[k].zeta;
      u.keep *= steps[k].beta;
    }
    updates.push_back(u);
  }

  const int count = poles.iterations() - first;
  forEachBlock(all, 1, [&](Block at) {
    std::array<const double*, window> residual;
    for (int j = 0; j < window; ++j) residual[j] = at(r[j < count ? j : 0]); // the rest have the weight 0
    const auto combine = [residual](const Weights& w, int i, double sum) {
#pragma GCC unroll 16
      for (int j = 0; j < window; ++j) sum += w[j] * residual[j][i];
      return sum;
    };
    double* const x = at(chi);
#pragma GCC ivdep
    for (int i = 0; i < at.n; ++i) x[i] = combine(gamma, i, x[i]);
    for (Update u : updates) {
      double* const d = at(u.p);
      if (first == 0) std::fill_n(d, at.n, 0.0);
#pragma GCC ivdep
      for (int i = 0; i < at.n; ++i) {
        x[i] += u.weight * d[i];
        d[i] = combine(u.ofResidual, i, u.keep * d[i]);
      }
    }
  });
}

void singlePass(LatticeFermion& chi, const SignFunction& f, const LatticeFermion& b, double c, Poles& poles)
{
  BaseSystem system(f, c);
  multi1d<LatticeFermion> p(poles.all.size());
  Residuals r;
  r[0] = b;
  const auto done = [&] { return poles.base().converged || poles.iterations() > f.MaxCG; };
  for (int first = 0; !done(); first += window) {
    for (int j = 0; j < window && !done(); ++j) system.iterate(r[j + 1], r[j], poles);
    catchUp(chi, p, r, poles, first);
    std::swap(r[0], r[window]);
  }
}

// First the weights, then the residuals once more: the memory does not grow with the number of poles.
void doublePass(LatticeFermion& chi, const SignFunction& f, const LatticeFermion& b, double c, Poles& poles)
{
  LatticeFermion r = b;
  for (BaseSystem system(f, c); !poles.base().converged && poles.iterations() < f.MaxCG;) system.iterate(r, r, poles);

  std::vector<double> gamma(poles.iterations());
  for (const auto& pole : poles.all) pole.addWeights(gamma, 0);

  r = b;
  BaseSystem system(f, c);
  for (int k = 0; k < poles.iterations(); ++k) {
    chi += gamma[k] * r;
    if (k + 1 < poles.iterations()) system.repeat(r, poles.base().steps[k]);
  }
}
} // namespace

std::optional<int> SignFunction::operator()(LatticeFermion& chi, LatticeFermion x, double rsd_sq) const
{
  // The low modes move from x to chi, with their signs.
  chi = zero;
  Coefficients kappa = overlaps(eigVec, {x}, all);
  for (int i = 0; i < eigVec.size(); ++i) {
    kappa.push_back(eigSign[i] * kappa[i]);
    kappa[i] = -kappa[i];
  }
  addCombinations({x, chi}, kappa, eigVec, all);

  LatticeFermion b;
  (*M)(b, x, PLUS);
  x = Gamma(15) * b;
  std::swap(b, x);
  const double c = toDouble(norm2(b));
  if (c == 0) return std::nullopt;

  chi += linearCoeff * b;
  Poles poles(*this, rsd_sq);
  (SolverType == OVERLAP_INNER_CG_SINGLE_PASS ? singlePass : doublePass)(chi, *this, b, c, poles);
  return poles.iterations();
}
} // namespace Kestrel
