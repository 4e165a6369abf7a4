/*
 * Checks the transfers between nodes by giving each node a value made from its own number and
 * comparing what arrives with a formula in the number of nodes. The nodes run the same loops in
 * the same order, since a transfer needs its partners to make the matching call. A run on a single
 * node goes through the same checks.
 */
#include "wren_parscalar_specific.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <vector>

using namespace Wren::Internal;

namespace {
const auto node = Skua_get_node_number;
const auto nodes = Skua_get_number_of_nodes;
} // namespace

TEST(Transfer, BroadcastString)
{
  // The explicit length keeps the zero byte in the string; what arrives ends before it, on the
  // sending node too.
  const std::string cut("ab\0cd", 5);
  const std::pair<std::string, std::string> cases[] = {
      {"", ""}, {std::string(10000, 'x'), std::string(10000, 'x')}, {cut, "ab"}};
  for (const auto& [sent, received] : cases) {
    std::string s = node() == 0 ? sent : "something else";
    broadcast_str(s);
    EXPECT_EQ(s, received);
  }
}

TEST(Transfer, ValuesAndSums)
{
  long double x = node() + 0.5L;
  broadcast(x);
  EXPECT_EQ(x, 0.5L);

  double sums[2] = {1.0, static_cast<double>(node())};
  globalSumArray(sums, 2);
  EXPECT_EQ(sums[0], nodes());
  EXPECT_EQ(sums[1], nodes() * (nodes() - 1) / 2);

  // Modulo 2^32 node n adds -(n + 1): two nodes give 0xffffffff + 0xfffffffe = 0xfffffffd, which
  // is -3 = -2 * 3 / 2.
  std::uint32_t checksum = 0xffffffffu - node();
  Skua_binary_reduction(&checksum, sizeof checksum, sumAnUnsigned);
  EXPECT_EQ(checksum, static_cast<std::uint32_t>(-nodes() * (nodes() + 1) / 2));
}

TEST(Transfer, ToThePrimaryNode)
{
  for (int source = 0; source < nodes(); ++source) {
    int ready = node() == 0 ? 42 : 0;
    clearToSend(&ready, sizeof ready, source);
    // Besides the primary node just the source holds the 42 afterwards, and only without a grid
    // architecture.
    EXPECT_EQ(ready, node() == 0 || (node() == source && !gridArch()) ? 42 : 0);

    double value = 10 + node();
    sendToPrimaryNode(value, source);
    EXPECT_EQ(value, node() == 0 ? 10 + source : 10 + node());
  }
}

TEST(Transfer, RouteBetweenAllPairs)
{
  for (int source = 0; source < nodes(); ++source)
    for (int target = 0; target < nodes(); ++target) {
      std::vector<int> buffer(1000, node());
      route(buffer.data(), source, target, buffer.size() * sizeof(int));
      EXPECT_EQ(buffer, std::vector<int>(1000, node() == target ? source : node())) << source << " to " << target;
    }
}
