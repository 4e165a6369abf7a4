// Arrays whose elements are fields, as gauge fields are. Runs after the test of the start-up.
#include "wren.h"

#include <gtest/gtest.h>

using namespace Wren;

TEST(FieldArrays, CopyMoveAndArithmetic)
{
  multi1d<int> extents(Nd);
  extents = 4;
  extents[2] = 8;
  Layout::setLattSize(extents);
  Layout::create();

  using GaugeField = multi1d<LatticeColorMatrix>;
  // One colour matrix field for each direction.
  GaugeField u(Nd);
  u = zero;
  for (int mu = 0; mu < Nd; ++mu) u[mu] = mu + 1.0; // that multiple of the unit matrix, with norm2 3 (mu + 1)^2 a site
  // Dividing by 3 and the volume leaves the squared multiple: 1, 4, 9, 16 for the four directions.
  const auto norms = [](const GaugeField& v) {
    std::vector<double> result;
    for (const LatticeColorMatrix& v_mu : v) result.push_back(toDouble(norm2(v_mu)) / (3 * Layout::vol()));
    return result;
  };

  GaugeField copy = u;
  // Doubling gives the squares 4, 16, 36, 64; taking u[0] off again brings the first back to 1.
  copy += u;
  copy[0] -= u[0];
  EXPECT_EQ(norms(copy), (std::vector<double>{1, 16, 36, 64}));
  EXPECT_EQ(norms(u), (std::vector<double>{1, 4, 9, 16}));

  multi2d<LatticeColorMatrix> rows(2, Nd);
  rows[0] = u;
  rows[1] = rows[0];
  // Row 1 becomes zero here, which must change neither row 0 nor u. The next line then fills it
  // from a temporary.
  rows[1] -= u;
  rows[1] = GaugeField(copy);
  EXPECT_EQ(norms(rows[0]), norms(u));
  EXPECT_EQ(norms(rows[1]), norms(copy));
  copy = std::move(u);
  EXPECT_EQ(norms(copy), (std::vector<double>{1, 4, 9, 16}));
  copy = 2;
  EXPECT_EQ(norms(copy), (std::vector<double>{4, 4, 4, 4}));
}

TEST(FieldArrays, NormsOnAnUnorderedSubset)
{
  struct Planes : SetFunc
  {
    // Splits the sites by the parity of one coordinate. These planes are not contiguous in
    // storage, as the assertion below confirms, so the sums must go through a list of sites.
    int operator()(const multi1d<int>& x) const override { return x[1] % 2; }
    int numSubsets() const override { return 2; }
  };
  Layout::setLattSize(toArray({4, 4, 8, 4}));
  Layout::create();
  UnorderedSet planes;
  planes.make(Planes());
  ASSERT_FALSE(planes[1].hasOrderedRep());

  multi1d<LatticeFermion> a(2), b(2);
  for (int s = 0; s < 2; ++s) gaussian(a[s]), gaussian(b[s]);
  const Subset& s = planes[1];
  // The norm of an array is the sum over its elements. The tolerance allows for additions in a
  // different order.
  EXPECT_NEAR(toDouble(norm2(a, s)), toDouble(norm2(a[0], s) + norm2(a[1], s)), 1e-8);
  EXPECT_NEAR(toDouble(innerProductReal(a, b, s)),
              toDouble(innerProductReal(a[0], b[0], s) + innerProductReal(a[1], b[1], s)), 1e-8);
}
