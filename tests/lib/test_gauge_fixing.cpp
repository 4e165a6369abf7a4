// The relaxation of gauge fixing, on boxes that fill the lanes and on boxes that don't.
#include "test_smearing.h"

#include "meas/gfix/grelax.h"

namespace {
// Holds a sweep of GaugeRelaxation to six single grelax steps, one for each of two checkerboards
// and three SU(2) subgroups. On every node grid it then compares the returned traces with those of
// the transformed links, and the transformation with that of the first grid.
TEST(GaugeFixing, SixRelaxationStepsAreASweep)
{
  setLattice(4, 6, 4, 8);
  const GaugeField u = randomGauge();
  LatticeColorMatrix stepped = 1;
  GaugeRelaxation relaxation(stepped, u, 1, true, 1.7);
  relaxation.sweep();
  for (int cb = 0; cb < 2; ++cb)
    for (int su2_index = 0; su2_index < 3; ++su2_index) grelax(stepped, u, 1, su2_index, cb, true, 1.7);
  EXPECT_LT(maxDifference(stepped, relaxation.transformation()), 1e-11);
  // Guards against both sides agreeing because neither moved away from the unit matrix.
  EXPECT_GT(maxDifference(stepped, LatticeColorMatrix(1)), 0.1);
}

// The traces take every neighbour of every site, as the rotations do.
TEST(GaugeFixing, SweepsAreTheSameOnEveryGrid)
{
  // Directions run from 0 to 3, so the 4 skips none.
  for (const auto& [lattice, j_decay] : {std::pair{Coords{4, 4, 4, 16}, 3}, {{8, 6, 6, 6}, 4}, {{4, 5, 2, 6}, 0}}) {
    std::optional<std::array<double, 4>> first;
    onEveryGridOf(lattice, [&, skipped = j_decay] {
      const GaugeField u = randomGauge();
      GaugeRelaxation relaxation(randomGauge()[0], u, skipped, true, 1.7);
      relaxation.sweep();
      // The traces belong to the state after this second sweep, which transformation() returns
      // below.
      const LinkTraces traces = relaxation.sweep();

      const LatticeColorMatrix g = relaxation.transformation();
      const GaugeField fixed = transformed(u, g);
      LinkTraces expected;
      for (int mu = 0; mu < Nd; ++mu)
        if (mu != skipped) (mu == tDir() ? expected.t : expected.s) += toDouble(sum(real(trace(fixed[mu]))));
      EXPECT_NEAR(traces.t, expected.t, 1e-9);
      EXPECT_NEAR(traces.s, expected.s, 1e-9);
      if (!first) first = fingerprint(g);
      EXPECT_EQ(fingerprint(g), *first);
    });
  }
}
} // namespace
