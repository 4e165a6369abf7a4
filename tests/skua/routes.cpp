// Moving bytes between any two nodes, directly or from neighbour to neighbour (with "-skua-geom").
#include "DML_route.h"
#include "skua.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <vector>

static int me() { return Skua_get_node_number(); }
static int nodes() { return Skua_get_number_of_nodes(); }

// What a node's buffer holds before a transfer.
static std::vector<int> data_of(int node, int size) { return std::vector<int>(size, 1000 * size + node); }

// Before the next one, which declares the grid.
TEST(Routes, AlongTheGridNeedOne)
{
  int value = 0;
  EXPECT_EQ(DML_grid_route(&value, sizeof value, 0, 0), Skua_TOPOLOGY_EXISTS);
}

TEST(Routes, ReachEveryNodeFromEveryOther)
{
  const std::vector<int> lattice(4, 24);
  ASSERT_EQ(Skua_layout_grid(lattice.data(), 4), Skua_SUCCESS);
  EXPECT_EQ(DML_grid_route(nullptr, 0, 0, nodes()), Skua_NOMEM_ERR) << "no such node";
  if (Skua_get_msg_passing_type() == Skua_GRID) {
    EXPECT_EQ(Skua_get_node_number_from(Skua_get_allocated_coordinates()), me());
  }
  for (const int size : {1, 7, 100000})
    for (int from = 0; from < nodes(); ++from)
      for (int to = 0; to < nodes(); ++to) {
        if (from == to) continue;
        std::vector<int> buffer = data_of(me(), size);
        // All processes make this call, also those that neither send nor receive. Afterwards only
        // the buffer of the node "to" has changed, and it holds the data of "from".
        ASSERT_EQ(DML_route_bytes(buffer.data(), size * sizeof(int), from, to), 0);
        ASSERT_EQ(buffer, data_of(me() == to ? from : me(), size)) << "from " << from << " to " << to;
      }
}

TEST(Routes, TakeTheShorterWayAround)
{
  struct Case
  {
    int from, to, extent, dir;
  };
  // From 3 to 0 of 4 is one step forward across the edge, and from 0 to 3 of 5 is two steps back
  // against three forward. When both ways are equally long, as from 3 to 1 of 4, the one that
  // doesn't cross the edge is expected.
  for (const auto& [from, to, extent, dir] : {Case{3, 1, 4, -1},
                                              {3, 0, 4, 1},
                                              {0, 3, 4, -1},
                                              {0, 2, 4, 1},
                                              {1, 1, 4, 1},
                                              {0, 1, 2, 1},
                                              {1, 0, 2, -1},
                                              {0, 3, 5, -1},
                                              {4, 1, 5, 1}})
    EXPECT_EQ(get_path_dir(from, to, extent), dir) << from << " to " << to << " of " << extent;
}

TEST(Routes, BroadcastFromAnyNode)
{
  for (int from = 0; from < nodes(); ++from) {
    std::vector<int> buffer = data_of(me(), 10);
    EXPECT_EQ(DML_broadcast_bytes(buffer.data(), 10 * sizeof(int), me(), from), 0);
    EXPECT_EQ(buffer, data_of(from, 10));
  }
}

TEST(Routes, ClearToSendHoldsTheSenderBack)
{
  int token = me();
  // Node 0 hands its token, which is 0, to each node in turn. On a machine with a grid every token
  // is expected to stay as it was.
  for (int node = 0; node < nodes(); ++node) DML_clear_to_send(&token, sizeof token, 0, node);
  EXPECT_EQ(token, Skua_get_msg_passing_type() == Skua_GRID ? me() : 0);
}

TEST(Sums, KeepTheirWidth)
{
  // Bits 0 and 31 are set, and the shift drops the upper one on the nodes after the first: two
  // nodes give 0x80000001 ^ 0x2 = 0x80000003. The second word shows whether more than 32 bits were
  // combined, since on an even number of nodes its ones would cancel to 0.
  std::uint32_t bits = 0x80000001u << me(), expected = 0;
  for (int node = 0; node < nodes(); ++node) expected ^= 0x80000001u << node;
  std::uint32_t guarded[] = {bits, 0xffffffffu};
  DML_global_xor(guarded);
  EXPECT_EQ(guarded[0], expected);
  EXPECT_EQ(guarded[1], 0xffffffffu);

  // Two nodes already need a 33rd bit: their sum is 0x1fffffffe.
  std::uint64_t bytes = 0xffffffffu;
  DML_sum_uint64_t(&bytes);
  EXPECT_EQ(bytes, 0xffffffffu * static_cast<std::uint64_t>(nodes()));

  int count = me();
  DML_sum_int(&count);
  EXPECT_EQ(count, nodes() * (nodes() - 1) / 2);
  EXPECT_EQ(DML_sync(), 0);
}
