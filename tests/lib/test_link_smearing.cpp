// APE, HYP and stout smearing against their formulas in plain shifts.
#include "test_smearing.h"

#include "actions/gauge/gaugebcs/periodic_gaugebc.h"
#include "meas/smear/ape_link_smearing.h"
#include "meas/smear/ape_smear.h"
#include "meas/smear/hyp_link_smearing.h"
#include "meas/smear/link_smearing_aggregate.h"
#include "meas/smear/stout_link_smearing.h"
#include "meas/smear/stout_smear.h"
#include "util/gauge/expmat.h"
#include "util/gauge/stout_levels.h"
#include "util/gauge/su3proj.h"

namespace {
using Link = LatticeColorMatrix;

// The field is taken by value because the smearing works in place; the caller's links stay as they
// were.
GaugeField smeared(GaugeField u, const std::string& kind, const std::string& elements)
{
  LinkSmearingEnv::registerAll();
  (*make<LinkSmearingFactory>(kind, elements))(u);
  return u;
}

// Smooth enough for projections to converge, and in a random gauge.
GaugeField roughGauge()
{
  GaugeField u(Nd);
  // The comma makes both steps the body of the loop: draw an element of the algebra with width
  // 0.3, then turn it into a group element near the unit matrix.
  for (Link& link : u) link = randomAlgebra(0.3), expmat(link, EXPMAT_CLOSED);
  return transformed(u, randomSU3());
}

void expectNear(const GaugeField& a, const GaugeField& b, double tolerance)
{
  for (int mu = 0; mu < Nd; ++mu) EXPECT_LT(maxDifference(a[mu], b[mu]), tolerance) << "direction " << mu;
}

// The staple on either side of A in direction nu, with B as its sides: B(x) A(x+nu) B(x+mu)^+ and
// B(x-nu)^+ A(x-nu) B(x-nu+mu). Keeping A and B apart lets the HYP levels use differently smeared
// links; span counts the sites in a step.
Link staples(const Link& A, const Link& B, int mu, int nu, int span = 1)
{
  const auto far = [span](Link f, int sign, int dir) {
    for (int n = 0; n < span; ++n) f = shift(f, sign, dir);
    return f;
  };
  return B * far(A, FORWARD, nu) * adj(far(B, FORWARD, mu)) + far(adj(B) * A * far(B, FORWARD, mu), BACKWARD, nu);
}

// Looks for the group element that makes Re tr(link V^+) largest, sweep by sweep over the three
// SU(2) subgroups, starting from the given link. With no sweeps the link comes back unchanged.
Link project(Link link, const Link& V, double accuracy, int sweeps)
{
  const Link W = adj(V);
  // Starting with a change of 1 lets the first sweep run for an accuracy below 1. A negative
  // accuracy is never reached, so then the number of sweeps alone ends the loop.
  double old = toDouble(sum(real(trace(link * W)))), change = 1;
  for (; change > accuracy && sweeps > 0; --sweeps) {
    for (int subgroup = 0; subgroup < 3; ++subgroup) su3proj(link, W, subgroup);
    // Removes the rounding errors that the subgroup updates leave in the unitarity of the link.
    reunit(link);
    const double now = toDouble(sum(real(trace(link * W))));
    change = std::abs((now - old) / old);
    old = now;
  }
  return link;
}

std::string sweeps(int most, double accuracy) { return tag("BlkMax", most) + tag("BlkAccu", accuracy); }
std::string steps(int count, double factor) { return tag("link_smear_num", count) + tag("link_smear_fact", factor); }
const std::string alphas = tag("alpha1", 0.75) + tag("alpha2", 0.6) + tag("alpha3", 0.3);
std::string hyp(int count, int dir, const std::string& projection)
{
  return tag("version", 5) + tag("num_smear", count) + tag("no_smear_dir", dir) + projection + alphas;
}

TEST(APE, MakesTheSweepsOfItsProjection)
{
  setLattice(4, 4, 6, 4);
  const GaugeField u = roughGauge();
  // Direction left out, most sweeps, accuracy. The cases stop by accuracy, after one sweep, by a
  // loose accuracy, and at once; -1 and 7 are no directions, so nothing is left out there.
  const std::tuple<int, int, double> cases[] = {{3, 100, 1e-5}, {0, 1, 1e-5}, {-1, 100, 1e-2}, {7, 0, 1e-5}};
  for (const auto& [dir, most, accuracy] : cases) {
    GaugeField expected = u;
    for (int step = 0; step < 2; ++step) {
      // All directions of a step are built from the links of the step before, so the order of mu
      // does not matter.
      const GaugeField before = expected;
      for (int mu = 0; mu < Nd; ++mu) {
        Link V = 2.5 * before[mu];
        for (int nu = 0; nu < Nd; ++nu)
          if (nu != mu && nu != dir) V += staples(before[mu], before[nu], mu, nu);
        // The direction that is left out keeps its link, and the line above also keeps it out of
        // the staples of the others.
        if (mu != dir) expected[mu] = project(before[mu], V, accuracy, most);
      }
    }
    const std::string elements = tag("version", 2) + steps(2, 2.5) + tag("no_smear_dir", dir) + sweeps(most, accuracy);
    expectNear(smeared(u, "APE_SMEAR", elements), expected, 1e-12);
  }

  Link blocked;
  // At level 1 the staples reach two sites far, hence the span of 2 below. Direction 3 is left
  // out, which leaves 0 and 1 for the link in direction 2.
  APE_Smear(u, blocked, 2, 1, 2.5, 1e-5, 2, 3);
  const Link V = 2.5 * u[2] + staples(u[2], u[0], 2, 0, 2) + staples(u[2], u[1], 2, 1, 2);
  EXPECT_LT(maxDifference(blocked, project(u[2], V, 1e-5, 2)), 1e-11);
}

TEST(HYP, BuildsEachLevelFromTheOneBefore)
{
  setLattice(4, 4, 6, 4);
  const GaugeField u = roughGauge();
  // Mixes the thin link with the mean of count staples and projects the result. Each level starts
  // from the thin u[mu], not from the level before, which enters through the staples alone.
  const auto level = [&](int mu, double alpha, int count, const Link& sum) {
    return project(u[mu], (1 - alpha) * u[mu] + alpha / count * sum, 1e-5, 100);
  };
  // The second index of L1 is the one direction its staples use; that of L2 is the one direction
  // its staples leave out. The diagonals are not filled and must not be read.
  Link L1[Nd][Nd], L2[Nd][Nd];
  for (int mu = 0; mu < Nd; ++mu)
    for (int nu = 0; nu < Nd; ++nu)
      if (nu != mu) L1[mu][nu] = level(mu, 0.3, 2, staples(u[mu], u[nu], mu, nu));
  for (int mu = 0; mu < Nd; ++mu)
    for (int nu = 0; nu < Nd; ++nu) {
      if (nu == mu) continue;
      Link sum = zero;
      // The four directions add up to 6, so sigma is the one that remains: mu = 0, nu = 1 and rho
      // = 2 give 3. Two values of rho with two staples each make the count of 4.
      for (int rho = 0; rho < Nd; ++rho)
        if (const int sigma = 6 - mu - nu - rho; rho != mu && rho != nu)
          sum += staples(L1[mu][sigma], L1[rho][sigma], mu, rho);
      L2[mu][nu] = level(mu, 0.6, 4, sum);
    }

  GaugeField expected(Nd);
  for (int mu = 0; mu < Nd; ++mu) {
    Link sum = zero;
    for (int nu = 0; nu < Nd; ++nu)
      if (nu != mu) sum += staples(L2[mu][nu], L2[nu][mu], mu, nu);
    expected[mu] = level(mu, 0.75, 6, sum);
  }
  // Version 2 gives the alphas only and means one step, with the accuracy and number of sweeps
  // that level uses.
  expectNear(smeared(u, "HYP_SMEAR", tag("version", 2) + alphas), expected, 1e-12);
  expectNear(smeared(u, "HYP_SMEAR", hyp(2, 4, sweeps(100, 1e-5))),
             smeared(expected, "HYP_SMEAR", tag("version", 2) + alphas), 1e-12);

  // Within slices it is the second level that leaves their direction out.
  for (int dir = 0; dir < Nd; ++dir) {
    // L2[mu][dir] was built without dir, which is just the smearing within a slice; the links
    // along dir stay thin.
    for (int mu = 0; mu < Nd; ++mu) expected[mu] = mu == dir ? u[mu] : L2[mu][dir];
    expectNear(smeared(u, "HYP_SMEAR", hyp(1, dir, sweeps(100, 1e-5))), expected, 1e-12);
  }
}

// Axis mu becomes axis mu + 1, on a lattice of equal extents.
GaugeField rotated(const GaugeField& u)
{
  GaugeField v(Nd);
  for (int n = 0; n < Layout::vol(); ++n) {
    // Reads the coordinates off n as digits to base 4, so the extents must all be 4. Moving them
    // round takes x = (1, 2, 3, 0) to y = (0, 1, 2, 3).
    const Coords x{n % 4, n / 4 % 4, n / 16 % 4, n / 64}, y{x[3], x[0], x[1], x[2]};
    std::array<ColorMatrixOf<double>, Nd> links;
    for (int mu = 0; mu < Nd; ++mu)
      if (const int i = Layout::localIndex(x); i >= 0)
        links[mu] = u[mu].elem(i);
      else
        zero_rep(links[mu]);
    // The owner of x adds its links and the others add zeros, so afterwards every process has
    // them, whichever one holds y. The sum is collective, so all processes must go through all
    // sites.
    Wren::Internal::globalSumArray(numbersOf(links[0]), Nd * 18);
    if (const int i = Layout::localIndex(y); i >= 0)
      for (int mu = 0; mu < Nd; ++mu) v[(mu + 1) % Nd].elem(i) = links[mu];
  }
  return v;
}

TEST(HYP, PrefersNoAxis)
{
  setLattice(4, 4, 4, 4);
  const GaugeField u = roughGauge(), v = rotated(u);
  // Smearing and turning must commute. An accuracy of 0 leaves the limit of three sweeps in
  // charge, and -7 leaves no direction out.
  expectNear(smeared(v, "HYP_SMEAR", hyp(1, -7, sweeps(3, 0))),
             rotated(smeared(u, "HYP_SMEAR", hyp(1, -7, sweeps(3, 0)))), 1e-12);
  // Direction 3 of u has become direction 0 of v, since (3 + 1) % 4 = 0, so the direction to leave
  // out turns with the field.
  expectNear(smeared(v, "HYP_SMEAR", hyp(1, 0, sweeps(3, 0))),
             rotated(smeared(u, "HYP_SMEAR", hyp(1, 3, sweeps(3, 0)))), 1e-12);
}

TEST(Stout, IsTheExponentialOfItsStaples)
{
  setLattice(4, 4, 6, 4);
  const GaugeField u = randomGauge();
  multi1d<bool> dirs(Nd);
  // Direction 1 is switched off: its links are not smeared, and they do not serve as sides of
  // staples either.
  for (int mu = 0; mu < Nd; ++mu) dirs[mu] = mu != 1;
  GaugeField expected = u;
  for (const int mu : {0, 2, 3}) {
    Link C = zero, one;
    for (const int nu : {0, 2, 3})
      if (nu != mu) C += staples(u[mu], u[nu], mu, nu);
    // The staples times the adjoint link, reduced to the traceless antihermitian part, lie in the
    // algebra. The exponential is therefore in the group, and so is its product with the old link.
    Link Q = 0.15 * C * adj(u[mu]);
    taproj(Q);
    expmat(Q, EXPMAT_CLOSED);
    expected[mu] = Q * u[mu];
    stout_smear(one, u, mu, 0.15, dirs);
    EXPECT_LT(maxDifference(one, expected[mu]), 1e-13);
  }
  const std::string flags = tag("version", 3) + tag("smear_dirs", "true false true true");
  expectNear(smeared(u, "STOUT_SMEAR", flags + steps(1, 0.15)), expected, 1e-13);

  // The flags may also be given as numbers.
  expectNear(smeared(u, "STOUT_SMEAR", tag("version", 3) + tag("smear_dirs", "1 0 1 1") + steps(1, 0.15)), expected,
             1e-13);

  StoutFermStateParams params;
  params.rho = 0.15, params.n_smear = 3, params.orthog_dir = 2;
  // Without a version, no_smear_dir takes the place of the flags. Three such steps must equal the
  // levels of a stout state whose orthog_dir is the same and whose boundary is periodic.
  const StoutLevels state(u, params, PeriodicGaugeBC());
  expectNear(smeared(u, "STOUT_SMEAR", tag("no_smear_dir", 2) + steps(3, 0.15)), state.fat(), 1e-13);
}

// A projection is covariant once it has converged: its stopping rule sees the square of what is left.
TEST(LinkSmearing, IsCovariantAndTheSameOnEveryGrid)
{
  // The accuracy of -1 forces all 12 sweeps, so the field and its transform get equally many.
  // Stout smearing projects nothing and can be held to 1e-13.
  const std::tuple<std::string, std::string, double> kinds[] = {
      {"APE_SMEAR", tag("version", 2) + steps(1, 2.5) + tag("no_smear_dir", -1) + sweeps(12, -1), 1e-7},
      {"HYP_SMEAR", hyp(1, -1, sweeps(12, -1)), 1e-7},
      {"STOUT_SMEAR", tag("no_smear_dir", 3) + steps(2, 0.1), 1e-13}};
  for (const auto& [kind, elements, tolerance] : kinds) {
    SCOPED_TRACE(kind);
    std::optional<std::array<double, 4>> first;
    // Names from a structured binding cannot be captured by a plain & in C++17, hence the captures
    // with initialisers.
    onEveryGridOf({4, 4, 2, 4}, [&, &kind = kind, &elements = elements, tolerance = tolerance] {
      const GaugeField u = roughGauge(), fat = smeared(u, kind, elements);
      // The product takes in all four directions, so a single fingerprint notices a change in any
      // of them.
      const Link g = randomSU3(), product = fat[0] * fat[1] * fat[2] * fat[3];
      if (!first) {
        // Covariance is checked on the first grid only; the later grids are compared with the
        // fingerprint kept from it.
        expectNear(smeared(transformed(u, g), kind, elements), transformed(fat, g), tolerance);
        first = fingerprint(product);
      }
      EXPECT_EQ(fingerprint(product), *first);
    });
  }
}

TEST(LinkSmearing, OldVersionsAreWrittenAsTheNewest)
{
  const auto head = [](int version, const char* kind) {
    return tag("version", version) + tag("LinkSmearingType", kind);
  };
  // Without a version the given limits of 7 sweeps and 0.5 are not used: the record shows 100 and
  // 1e-5 instead.
  EXPECT_EQ(echoOf<APELinkSmearingEnv::Params>(steps(2, 2.5) + tag("no_smear_dir", 3) + sweeps(7, 0.5)),
            tag("Group", head(2, "APE_SMEAR"), steps(2, 2.5), tag("no_smear_dir", 3), sweeps(100, 1e-5)));
  // In version 3 of HYP the direction 3 is not taken over, and the record says -1.
  EXPECT_EQ(
      echoOf<HypLinkSmearingEnv::Params>(tag("version", 3) + tag("num_smear", 2) + tag("no_smear_dir", 3) + alphas),
      tag("Group", head(5, "HYP_SMEAR"), alphas, tag("num_smear", 2), tag("no_smear_dir", -1), sweeps(100, 1e-5)));
  // The single direction 1 becomes a list of flags that is false at position 1.
  EXPECT_EQ(echoOf<StoutLinkSmearingEnv::Params>(steps(2, 0.5) + tag("no_smear_dir", 1)),
            tag("Group", head(3, "STOUT_SMEAR"), steps(2, 0.5), tag("smear_dirs", "true false true true")));
}
} // namespace
