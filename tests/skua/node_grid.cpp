// The node grid is plain arithmetic: these cases run as one process that takes the place of any node of any run.
#include "Skua_mpi.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <memory>
#include <numeric>
#include <utility>
#include <vector>

using Extents = std::vector<int>;

static int product(const Extents& extents)
{
  return std::accumulate(extents.begin(), extents.end(), 1, std::multiplies<>());
}

// A case poses as a node by overwriting the globals par_machine and machine_geometry. TearDown
// puts back the copy of the first and empties the second, so that neither reaches the next case.
class NodeGrid : public testing::Test
{
protected:
  void SetUp() override { machine = par_machine; }
  void TearDown() override
  {
    par_machine = machine;
    machine_geometry = {};
  }

  static void be(int node, int nodes) { par_machine.nodeid = node, par_machine.num_nodes = nodes; }
  // Comes after be(), because the machine coordinates are worked out from the node number that
  // par_machine holds at this moment.
  static void have_machine(const Extents& geom)
  {
    par_machine.ic_type = Skua_GRID;
    machine_geometry = {geom, crtesn_coord(par_machine.nodeid, geom)};
  }
  static Skua_status_t declare(const Extents& grid)
  {
    return Skua_declare_logical_topology(grid.data(), static_cast<int>(grid.size()));
  }

private:
  Skua_machine machine;
};

// Needs a declared grid, which gives the length of the array, and a node inside it: for a node
// outside the array is null. The array is released with std::free once it is copied.
static Extents coordinates_of(int node)
{
  const std::unique_ptr<int, decltype(&std::free)> c(Skua_get_logical_coordinates_from(node), std::free);
  return {c.get(), c.get() + Skua_get_logical_number_of_dimensions()};
}

TEST_F(NodeGrid, NumbersItsNodesWithTheFirstDirectionFastest)
{
  // The steps between neighbours are 1, 2, 4 and 8, so node 13 = 1 + 0 * 2 + 1 * 4 + 1 * 8 is at
  // (1, 0, 1, 1). In direction 3 its neighbours are 13 - 8 = 5 and 13 + 8 = 21.
  be(13, 32);
  ASSERT_EQ(declare({2, 2, 2, 4}), Skua_SUCCESS);
  EXPECT_EQ(coordinates_of(13), (Extents{1, 0, 1, 1}));
  const int* here = Skua_get_logical_coordinates();
  EXPECT_EQ(Extents(here, here + 4), coordinates_of(13));
  EXPECT_EQ(logical_neighbour(3, -1), 5);
  EXPECT_EQ(logical_neighbour(3, +1), 21);
  EXPECT_EQ(Skua_get_logical_coordinates_from(32), nullptr);
}

TEST_F(NodeGrid, EveryNodeIsItsNeighboursNeighbour)
{
  for (const Extents& grid : {Extents{1, 1, 1, 1}, {3, 1, 2, 4}, {2, 2}, {5}, {1, 2, 3, 1, 2}}) {
    const int nodes = product(grid);
    const int ndim = static_cast<int>(grid.size());
    std::vector<std::vector<int>> forward(ndim, Extents(nodes)), backward = forward;
    // logical_neighbour() answers for the node that the process poses as, so each node is taken on
    // in turn to fill its entries of the tables.
    for (int node = 0; node < nodes; ++node) {
      be(node, nodes);
      ASSERT_EQ(declare(grid), Skua_SUCCESS);
      EXPECT_EQ(Skua_get_node_number_from(coordinates_of(node).data()), node);
      for (int dir = 0; dir < ndim; ++dir) {
        forward[dir][node] = logical_neighbour(dir, +1);
        backward[dir][node] = logical_neighbour(dir, -1);
        Extents next = coordinates_of(node);
        next[dir] = (next[dir] + 1) % grid[dir];
        EXPECT_EQ(coordinates_of(forward[dir][node]), next);
      }
    }
    // Looks up the neighbours of other nodes, so both tables have to be complete first.
    for (int dir = 0; dir < ndim; ++dir)
      for (int node = 0; node < nodes; ++node) EXPECT_EQ(backward[dir][forward[dir][node]], node);
  }
}

TEST_F(NodeGrid, FewerThanFourDirectionsReadAsExtentOne)
{
  // Node 3 of a 2 x 2 grid is at (1, 1). Directions that weren't declared have extent 1 and
  // coordinate 0, which leaves their 8 and 10 sites undivided.
  be(3, 4);
  ASSERT_EQ(declare({2, 2}), Skua_SUCCESS);
  const Extents lattice{4, 6, 8, 10};
  ASSERT_EQ(Skua_layout_grid(lattice.data(), 4), Skua_SUCCESS);
  const int* size = Skua_get_logical_dimensions();
  const int* coord = Skua_get_logical_coordinates();
  EXPECT_EQ(Extents(size, size + 4), (Extents{2, 2, 1, 1}));
  EXPECT_EQ(Extents(coord, coord + 4), (Extents{1, 1, 0, 0}));
  EXPECT_EQ(Skua_get_number_of_subgrid_sites(), 2 * 3 * 8 * 10);
}

TEST_F(NodeGrid, RefusesWhatDoesNotFitTheRun)
{
  be(0, 8);
  ASSERT_EQ(declare({2, 1, 1, 4}), Skua_SUCCESS);
  // For 8 nodes: a product of 4, a zero extent, negative extents whose product is 8 all the same,
  // a product of 16, and one of 2^35, too large for a 32-bit int.
  const Extents refused[] = {{2, 2}, {8, 0, 1, 1}, {-2, -4}, {16}, {65536, 65536, 8}};
  for (const Extents& grid : refused) EXPECT_EQ(declare(grid), Skua_INVALID_ARG);
  EXPECT_EQ(Skua_declare_logical_topology(nullptr, -1), Skua_INVALID_ARG);
  EXPECT_EQ(Skua_get_logical_dimensions()[3], 4) << "the grid before stays";

  // The grid in force is still {2, 1, 1, 4}, and 6 sites can't be shared evenly among 4 nodes.
  const Extents too_few{4, 4, 4}, uneven{4, 4, 4, 6};
  EXPECT_EQ(Skua_layout_grid(too_few.data(), 3), Skua_ERROR);
  EXPECT_EQ(Skua_layout_grid(uneven.data(), 4), Skua_ERROR);

  have_machine({2, 2, 2});
  EXPECT_EQ(declare({2, 4}), Skua_INVALID_ARG);
  EXPECT_EQ(declare({4, 2, 1}), Skua_INVALID_ARG);
  EXPECT_EQ(declare({2, 2, 2}), Skua_SUCCESS);
}

TEST_F(NodeGrid, TheMachineDecidesTheGridOfTheLattice)
{
  // No grid is declared here: the layout takes 2, 1, 4 from the machine and 1 for the fourth
  // direction, so the parts are 8/2, 8/1, 8/4 and 8/1.
  be(5, 8);
  have_machine({2, 1, 4});
  const Extents lattice{8, 8, 8, 8};
  ASSERT_EQ(Skua_layout_grid(lattice.data(), 4), Skua_SUCCESS);
  const int* part = Skua_get_subgrid_dimensions();
  EXPECT_EQ(Extents(part, part + 4), (Extents{4, 8, 2, 8}));
}

TEST_F(NodeGrid, ChoosesByPrimeFactorsAndLongestDirections)
{
  struct Case
  {
    int nodes;
    Extents lattice;
    Extents grid;
  };
  // For 12 nodes on {6, 6, 6, 12} the factor 3 goes to the 12 sites and the two factors 2 go to
  // the later 6s. For 6 nodes no extent is divisible by 3, so the result is empty.
  const Case cases[] = {
      {1, {4, 4, 4, 8}, {1, 1, 1, 1}},     {2, {4, 8, 8, 16}, {1, 1, 1, 2}},
      {4, {4, 8, 8, 16}, {1, 1, 1, 4}},    {8, {4, 8, 8, 16}, {1, 1, 2, 4}},
      {16, {8, 8, 8, 8}, {2, 2, 2, 2}},    {12, {6, 6, 6, 12}, {1, 2, 2, 3}},
      {53, {4, 4, 4, 106}, {1, 1, 1, 53}}, {6, {4, 4, 4, 8}, {}},
  };
  for (const Case& c : cases) EXPECT_EQ(choose_grid(c.nodes, c.lattice), c.grid) << c.nodes << " nodes";
  // A prime above the table's leaves a grid that the declaration refuses.
  EXPECT_NE(product(choose_grid(59, {8, 8, 8, 16})), 59);
}

TEST(MachineGeometry, IsTakenOutOfTheArguments)
{
  using Words = std::vector<std::string>;
  struct Case
  {
    Words before;
    Words after;
    Extents geom;
  };
  // The last -skua-geom counts, and an earlier one stays among the arguments. The option is
  // removed even when no number follows it. A -2 is read as a number, not as an option, and
  // becomes 0; a number that is too large becomes 2^30.
  const Case cases[] = {
      {{"run", "-i", "a", "-skua-geom", "2", "2", "2", "4", "-o", "7"}, {"run", "-i", "a", "-o", "7"}, {2, 2, 2, 4}},
      {{"run", "-i", "a", "-skua-geom"}, {"run", "-i", "a"}, {}},
      {{"run", "-skua-geom", "4", "-o", "b", "-skua-geom", "2", "2"}, {"run", "-skua-geom", "4", "-o", "b"}, {2, 2}},
      {{"run", "-geom", "2", "2"}, {"run", "-geom", "2", "2"}, {}},
      {{"run", "-skua-geom", "2", "-2", "99999999999"}, {"run"}, {2, 0, 1 << 30}},
  };
  for (Case c : cases) {
    std::vector<char*> argv;
    for (std::string& word : c.before) argv.push_back(word.data());
    argv.push_back(nullptr);
    int argc = static_cast<int>(c.before.size());
    EXPECT_EQ(take_geometry(argc, argv.data()), c.geom);
    EXPECT_EQ(Words(argv.begin(), argv.begin() + argc), c.after);
    EXPECT_EQ(argv[argc], nullptr);
  }
}
