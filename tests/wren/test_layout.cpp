/*
 * Recounts the site numbering by hand and compares it with what Layout answers, from coordinates
 * to node and index and back again. Further tests cover numbering in a plain box, values kept per
 * layout, and four lattices that end the program with a message. A lattice takes two steps:
 * setLattSize stores the extents, then create builds the layout from them.
 */
#include "geometry.h"
#include "support/fatal_cases.h"

using namespace Wren;

// Counts the sites of each node as they are met in lexicographic order, its even and odd ones apart.
TEST(Layout, NumbersEvenSitesThenOddSitesOfEveryNode)
{
  onEveryGrid([] {
    const Coords L = toCoords(Layout::lattSize()), G = toCoords(Layout::logicalSize());
    const Coords S = toCoords(Layout::subgridLattSize());
    const int V = Layout::sitesOnNode();
    ASSERT_EQ(V, 60);
    // A pair of counters per node: with V = 60 the even sites take 0 to 29 and the odd ones 30 to
    // 59.
    std::vector<std::array<int, 2>> next(Layout::numNodes(), {0, V / 2});
    int lexicographic = 0;
    Coords x;
    for (x[3] = 0; x[3] < L[3]; ++x[3])
      for (x[2] = 0; x[2] < L[2]; ++x[2])
        for (x[1] = 0; x[1] < L[1]; ++x[1])
          for (x[0] = 0; x[0] < L[0]; ++x[0]) {
            // Direction 0 runs fastest among the nodes: on a 1 1 2 4 grid, the node at 0 0 1 2 has
            // number 1 + 2 * 2 = 5.
            const int node = x[0] / S[0] + G[0] * (x[1] / S[1] + G[1] * (x[2] / S[2] + G[2] * (x[3] / S[3])));
            const int index = next[node][(x[0] + x[1] + x[2] + x[3]) % 2]++;
            ASSERT_EQ(Layout::nodeNumber(toArray(x)), node);
            ASSERT_EQ(Layout::linearSiteIndex(toArray(x)), index);
            ASSERT_EQ(Layout::linearSiteIndex(lexicographic++), index);
            ASSERT_EQ(toCoords(Layout::siteCoords(node, index)), x);
            ASSERT_EQ(toCoords(Layout::getLogicalCoordFrom(node)), toCoords(Layout::nodeCoord(toArray(x))));
          }
    int visited = 0;
    Layout::forEachSite([&](int index, const Coords& x) {
      EXPECT_EQ(index, visited++);
      EXPECT_EQ(x, Layout::site(Layout::nodeNumber(), index));
    });
    EXPECT_EQ(visited, V);
  });
}

TEST(Layout, LexicographicNumbersInAnyBox)
{
  multi1d<int> box(3);
  box[0] = 2, box[1] = 3, box[2] = 5;
  // Direction 0 runs fastest here too: 1 + 2 * (2 + 3 * 3) = 23.
  const multi1d<int> x = crtesn(23, box);
  EXPECT_EQ(std::vector(x.begin(), x.end()), (std::vector{1, 2, 3}));
  for (int n = 0; n < 30; ++n) EXPECT_EQ(local_site(crtesn(n, box), box), n);
}

static void create(std::initializer_list<int> extents)
{
  multi1d<int> L(extents.size());
  std::copy(extents.begin(), extents.end(), L.begin());
  Layout::setLattSize(L);
  Layout::create();
}

TEST(Layout, TablesAreKeptUntilItIsCreatedAnew)
{
  int made = 0, layouts = 0;
  const auto extent = [&](int mu) { return oncePerLayout(mu, [&] { return ++made, Layout::lattSize()[mu]; }); };
  for (int round = 0; round < 2; ++round)
    onEveryGrid([&] {
      for (const int mu : {0, 2, 0, 2}) EXPECT_EQ(extent(mu), Layout::lattSize()[mu]);
      // Four requests with two different keys make two values per layout. The second round meets
      // the same grids again and must still make them anew.
      EXPECT_EQ(made, 2 * ++layouts);
    });
}

FATAL_TEST(Layout, ThreeDimensions, "dimension of lattice size not the same as the default") { create({4, 4, 4}); }
FATAL_TEST(Layout, OddFirstExtent, "problem size not multiple of smallest size allowed") { create({7, 8, 8, 8}); }
FATAL_TEST(Layout, EmptyLattice, "lattice size 0 is not positive") { create({4, 4, 0, 4}); }
// 2^24 times 2^7 sites are 2^31, one more than an int can hold.
FATAL_TEST(Layout, VolumeBeyondInt, "lattice volume is above the largest possible") { create({256, 256, 256, 128}); }
