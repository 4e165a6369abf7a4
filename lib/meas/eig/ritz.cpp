/*
 * Gathers the arguments of Ritz() in a Limits, checks them, and runs a Minimiser on a copy of the
 * start vector. Each step applies A to the direction p and goes to the lowest point in the plane
 * of psi and p; psi, A psi and the gradient follow by recurrence. Every n_renorm iterations they
 * are computed afresh, which removes the rounding errors gathered so far. After the loop the
 * vector is normalised and evaluated once more, then copied back into the set.
 */
#include "meas/eig/ritz.h"

#include "util/ferm/gramschm.h"

namespace Kestrel {
namespace {
using Wren::Internal::complexDot;
using Wren::Internal::dot;

struct Limits
{
  double RsdR, RsdA, RsdZero;
  int n_renorm, n_min, n_max, MaxCG;
  bool ProjApsiP, kalk_sim;
  double gamma_factor;

  // g2 is a squared norm, so the tolerances are squared too: RsdA = 1e-6 asks for g2 < 1e-12.
  bool met(double mu, double g2) const
  {
    return g2 < RsdA * RsdA || g2 < RsdR * RsdR * mu * mu || std::abs(mu) < RsdZero;
  }
};

// The lower eigenvector (cos, sin) of the matrix ((mu, c), (c, w)), whose eigenvalue is mu - descent.
struct Rotation
{
  double cos, sin, descent;
};
// For mu = 2, w = 8 and c = 4: b = -3, d = 5, cos = 0.894, sin = -0.447 and descent = 10 * 0.2 =
// 2, so the lower eigenvalue is 0. b and c must not both be 0, as d divides; iterate() ends at a
// zero gradient and so never passes c = 0.
Rotation lineMinimum(double mu, double w, double c)
{
  const double b = (mu - w) / 2, d = std::hypot(b, c);
  // Taking |b| avoids the difference of two nearly equal numbers; the smaller component then
  // follows from c = 2 d large small.
  const double large = std::sqrt((1 + std::abs(b) / d) / 2), small = c / (2 * d * large);
  const double cos = b > 0 ? small : large, sin = b > 0 ? -large : -small;
  return {cos, sin, 2 * d * sin * sin};
}

// psi has norm 1 and the gradient g = A psi - mu psi; the direction p is orthogonal to psi, with <g|p> = |g|^2.
template <class Operator> class Minimiser
{
public:
  Minimiser(const Operator& A, VectorSet vectors, int N_eig, const Limits& limits)
      : A(A), s(A.subset()), N5(vectors.slices()), lower(vectors.first(N_eig - 1)), result(vectors[N_eig - 1]),
        limits(limits)
  {
  }

  double mu, g2;

  int run() // returns the iterations
  {
    copyVector(psi, result, s);
    trace("ritz: a");
    normalise();
    trace("ritz: b");
    evaluate(limits.ProjApsiP);
    trace("ritz: c\nritz: d\nritz: e");
    trace("Starting Ritz: N_eig=", lower.size() + 1, ", mu = ", mu, ", g2_0 = ", g2);

    // A zero gradient ends the run even if n_min asks for iterations, since iterate() divides by
    // g2.
    const bool done = g2 == 0 || (limits.n_min <= 0 && limits.met(mu, g2));
    const int n_count = done ? 0 : iterate();
    if (!done) {
      const double last = mu;
      // The recurrences drift, so the mu and g2 that are returned are measured again on the
      // normalised vector, without a projection of A psi.
      normalise();
      trace("ritz: some convergence");
      evaluate(false);
      trace("Mu-s at convergence: old ", last, " vs ", mu);
    }
    copyVector(result, psi, s);
    return n_count;
  }

private:
  int iterate()
  {
    const double g2_0 = g2;
    double restartFactor = 0.05; // halved by each restart: nearly equal eigenvalues need a long direction
    // g lives in the storage of Ap, so p has to take its copy before the first A(Ap, p) overwrites
    // it.
    copyVector(p, g, s);
    for (int i = 1;; ++i) {
      const double p2 = toDouble(norm2(p, s)), pnorm = std::sqrt(p2), g2_old = g2;
      if (i > limits.MaxCG) giveUp(p2);
      A(Ap, p, PLUS);
      if (limits.ProjApsiP) projectOut({Ap}, lower, s);
      // With p scaled to norm 1, the off-diagonal element <p|A psi> is <p|g> / pnorm = g2 / pnorm,
      // because p is orthogonal to psi.
      const auto [cos, sin, descent] = lineMinimum(mu, toDouble(innerProductReal(p, Ap, s)) / p2, g2 / pnorm);
      // rotate() forms the new gradient with mu, so mu has to be lowered first.
      mu -= descent;
      const std::complex<double> psi_p = rotate(cos, sin / pnorm);

      const bool enough = i >= limits.n_max || (limits.kalk_sim && g2 / g2_0 <= limits.gamma_factor);
      // n_min holds back every stop except the one at a zero gradient; even n_max has to wait for
      // it.
      if (g2 == 0 || (i >= limits.n_min && (enough || limits.met(mu, g2)))) return i;

      const double beta = cos * g2 / g2_old;
      // Restarts when the old direction outweighs the gradient: with the factor 0.05 once cos beta
      // |p| exceeds 20 |g|, after one restart only beyond 40 |g|. turn() with a beta of 0 then
      // sets p = g.
      const bool restart = cos * restartFactor * beta * pnorm / std::sqrt(g2) > 1;
      if (restart) {
        WrenIO::cout << "Restart at iter " << i << " since beta = " << beta << std::endl;
        restartFactor /= 2;
      }
      turn(restart ? 0 : beta, psi_p);

      if (i % limits.n_renorm == 0) {
        normalise();
        evaluate(limits.ProjApsiP);
        if (g2 == 0) return i;
        // Restores what the next line minimum rests on: p orthogonal to the lower vectors and to
        // psi, and <g|p> = g2. The last step follows the projections because they change <g|p>; if
        // that is 0.9 g2, 0.1 g is added.
        projectOut({p}, lower, s);
        projectOut({p}, alone(psi), s);
        addCombinations({p}, {1.0 - overlaps(alone(g), {p}, s)[0] / g2}, alone(g), s);
      } else if (limits.ProjApsiP)
        projectOut({psi, p}, lower, s);
    }
  }

  void normalise()
  {
    // The projection changes the norm, so it comes before the scaling.
    projectOut({psi}, lower, s);
    const double factor = 1 / std::sqrt(toDouble(norm2(psi, s)));
    forEachSlice([&](auto& psi) { psi[s] *= factor; }, psi);
  }

  // Needs psi of norm 1, since mu is not divided by <psi|psi>. Destroys Ap, whose storage the
  // gradient takes.
  void evaluate(bool project)
  {
    A(Apsi, psi, PLUS);
    if (project) projectOut({Apsi}, lower, s);
    mu = toDouble(innerProductReal(psi, Apsi, s));
    forEachSlice([&](auto& g, auto& Apsi, auto& psi) { g[s] = Apsi - mu * psi; }, g, Apsi, psi);
    setGradient(toDouble(norm2(g, s)));
  }

  // psi = a psi + b p, with A psi and the gradient in the same pass. Returns <psi|p>.
  std::complex<double> rotate(double a, double b)
  {
    double sums[3] = {};
    forEachBlock(s, N5, [&, mu = mu](Block at) {
      double *x = at(psi), *Ax = at(Apsi), *gradient = at(g);
      const double *d = at(p), *Ad = at(Ap);
#pragma GCC ivdep
      for (int k = 0; k < at.n; ++k) {
        // gradient and Ad are the same memory, so Ad[k] has to be read before gradient[k] is
        // written. They overlap only at equal k, which keeps the iterations independent.
        x[k] = a * x[k] + b * d[k];
        Ax[k] = a * Ax[k] + b * Ad[k];
        gradient[k] = Ax[k] - mu * x[k];
      }
      const auto [re, im] = complexDot(x, d, at.n);
      sums[0] += dot(gradient, gradient, at.n), sums[1] += re, sums[2] += im;
    });
    Wren::Internal::globalSumArray(sums, 3);
    setGradient(sums[0]);
    return {sums[1], sums[2]};
  }

  // p = g + beta (p - <psi|p> psi)
  void turn(double beta, std::complex<double> psi_p)
  {
    // psi_p has to belong to the present psi, as rotate() returns it; the term with t then makes p
    // orthogonal to psi. At the line minimum g is orthogonal to the old p, so <g|p> = |g|^2 holds
    // again.
    const Complex t = toComplex(beta * psi_p);
    forEachSlice([&](auto& p, auto& g, auto& psi) { p[s] = g + beta * p - t * psi; }, p, g, psi);
  }

  // NaN fails every comparison with a tolerance, so the loop would otherwise run on to an
  // iteration limit.
  void setGradient(double norm)
  {
    if (!std::isfinite(norm))
      abortRun("Ritz: the gradient of vector " + std::to_string(lower.size() + 1) + " is not finite");
    g2 = norm;
  }

  [[noreturn]] void giveUp(double p2) const
  {
    abortRun("too many CG/Ritz iterations: n_count=", limits.MaxCG, ", rsd_r =", std::abs(limits.RsdR * mu),
             " rsd_a=", limits.RsdA, ", ||g||=", std::sqrt(g2), ", p2=", p2, ", lambda", mu);
  }

  ConstVectorSet alone(ConstSlices x) const { return {x.data(), 1, N5}; }

  static void trace(const auto&... words) // five-dimensional runs are long, and tell where they are
  {
    if constexpr (isArrayOperator<Operator>) (WrenIO::cout << ... << words) << std::endl;
  }

  const Operator& A;
  const OrderedSubset& s;
  const int N5;
  const ConstVectorSet lower;
  const Slices result;
  const Limits limits;
  // These are made by A.newField(), so A has to be declared above them.
  typename Operator::Field psi = A.newField(), Apsi = A.newField(), p = A.newField(), Ap = A.newField();
  typename Operator::Field& g = Ap; // which has served when the gradient is formed
};

template <class Operator>
void Ritz_t(const Operator& A, Real& lambda, VectorSet psi, int N_eig, const Limits& limits, int& n_count,
            Real& final_grad)
{
  // These checks precede the Minimiser, which takes vector N_eig - 1 and computes i % n_renorm.
  if (N_eig < 1 || N_eig > psi.size()) abortRun("Ritz: the set has no vector " + std::to_string(N_eig));
  if (limits.n_renorm < 1) abortRun("Ritz: Nrenorm must be at least 1");
  // With such a tolerance the start, which is random, would pass for the eigenvector.
  for (const auto& [name, tolerance] :
       {std::pair("RsdR", limits.RsdR), {"RsdA", limits.RsdA}, {"RsdZero", limits.RsdZero}})
    if (!(std::abs(tolerance) < 1)) abortRun("Ritz: ", name, " must be below 1 in size, but is ", tolerance);
  Minimiser<Operator> minimiser(A, psi, N_eig, limits);
  n_count = minimiser.run();
  lambda = minimiser.mu;
  final_grad = std::sqrt(minimiser.g2);
}
} // namespace

// Defines Ritz() once for each kind of operator. The unnamed Real, delta_cycle in the header, has
// no effect.
#define DEFINE_RITZ(Operator)                                                                                          \
  void Ritz(const Operator& A, Real& lambda, VectorSet psi, int N_eig, const Real& RsdR, const Real& RsdA,             \
            const Real& RsdZero, int n_renorm, int n_min, int n_max, int MaxCG, bool ProjApsiP, int& n_count,          \
            Real& final_grad, bool kalk_sim, const Real&, const Real& gamma_factor)                                    \
  {                                                                                                                    \
    const Limits limits{.RsdR = toDouble(RsdR),                                                                        \
                        .RsdA = toDouble(RsdA),                                                                        \
                        .RsdZero = toDouble(RsdZero),                                                                  \
                        .n_renorm = n_renorm,                                                                          \
                        .n_min = n_min,                                                                                \
                        .n_max = n_max,                                                                                \
                        .MaxCG = MaxCG,                                                                                \
                        .ProjApsiP = ProjApsiP,                                                                        \
                        .kalk_sim = kalk_sim,                                                                          \
                        .gamma_factor = toDouble(gamma_factor)};                                                       \
    Ritz_t(A, lambda, psi, N_eig, limits, n_count, final_grad);                                                        \
  }
DEFINE_RITZ(LinearOperator<LatticeFermion>)
DEFINE_RITZ(LinearOperatorArray<LatticeFermion>)
#undef DEFINE_RITZ
} // namespace Kestrel
