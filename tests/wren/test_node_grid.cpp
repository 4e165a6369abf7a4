// What depends on a certain number of nodes: the grid that the layout chooses for 8, and what it refuses on 4.
#include "skua.h"
#include "support/fatal_cases.h"
#include "wren_layout.h"
#include "wren_map.h"

#include <gtest/gtest.h>

using namespace Wren;

static void create(const Coords& extents)
{
  Layout::setLattSize(toArray(extents));
  Layout::create();
}

TEST(NodeGrid, ChosenForTheLattice)
{
  testing::internal::CaptureStdout();
  // Eight nodes as 1 1 2 4 leave 8 * 8 * 4 * 4 = 1024 sites on each, 8192 in all. The layout size
  // is the problem size with its first extent halved.
  create({8, 8, 8, 16});
  const std::string printed = testing::internal::GetCapturedStdout();
  const std::string start = "Lattice initialized:\n"
                            "  problem size = 8 8 8 16\n"
                            "  layout size = 4 8 8 16\n"
                            "  logical machine size = 1 1 2 4\n"
                            "  logical node coord = 0 0 0 0\n"
                            "  subgrid size = 8 8 4 4\n"
                            "  total volume = 8192\n"
                            "  subgrid volume = 1024\n";
  const std::string end = "Finished lattice layout\n";
  // On the other nodes this demands that nothing was printed at all; the check of the ending below
  // holds there for any text.
  EXPECT_EQ(printed.substr(0, start.size()), Layout::primaryNode() ? start : "");
  EXPECT_TRUE(printed.ends_with(Layout::primaryNode() ? end : ""));
  EXPECT_EQ(toCoords(Layout::getLogicalCoordFrom(5)), (Coords{0, 0, 1, 2}));
  // Integer division by the subgrid 8 8 4 4 gives the node position 0 0 1 2, and 1 + 2 * 2 = 5.
  EXPECT_EQ(Layout::nodeNumber(Coords{7, 0, 4, 11}), 5);
}

namespace {
struct Diagonal : MapFunc
{
  multi1d<int> operator()(const multi1d<int>& x, int sign) const override
  {
    // On the 2 2 1 1 grid a node holds 4 by 4 sites in the first two directions. With sign +1,
    // site 3 0 finds its source 4 1 on one neighbour, and site 0 3 finds 1 4 on another.
    return toArray({(x[0] + sign + 8) % 8, (x[1] + sign + 8) % 8, x[2], x[3]});
  }
};
} // namespace

FATAL_TEST(NodeGrid, SourcesOnTwoNodes, "Map: for now only allow 1 destination node")
{
  const Coords grid{2, 2, 1, 1};
  Skua_declare_logical_topology(grid.data(), Nd);
  create({8, 8, 2, 2});
  Map().make(Diagonal());
}

// The volume 54 cannot be shared equally by 4 nodes.
FATAL_TEST(NodeGrid, UnequalShares, "problem size not divisible by number of processors") { create({2, 3, 3, 3}); }

// The volume 3072 can be divided by 4, but the last extent, 6, cannot, so only the check of single
// directions catches this.
FATAL_TEST(NodeGrid, LatticeThatDoesNotFit, "Layout::create - the lattice does not fit on the node grid")
{
  const Coords grid{1, 1, 1, 4};
  Skua_declare_logical_topology(grid.data(), Nd);
  create({8, 8, 8, 6});
}

// The first extent is halved before it is divided: one factor 2 is left for four nodes.
FATAL_TEST(NodeGrid, NoGridForTheLattice, "Not enough prime factors for Skua_layout_grid") { create({4, 3, 3, 3}); }
