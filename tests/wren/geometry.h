// Lattices for the geometry tests: every grid that this run's nodes can form, each with boxes of unequal extents.
#pragma once

#include "skua.h"
#include "wren_layout.h"

#include <gtest/gtest.h>

#include <algorithm>

// f() on a lattice of 4 x 3 x 1 x 5 sites a node, for each node grid in turn. With "-skua-geom" that is the one given.
template <class F> void onEveryGrid(F f)
{
  using namespace Wren;
  const int n = Layout::numNodes();
  int grids = 0;
  for (int a = 1; a <= n; ++a)
    for (int b = 1; a * b <= n; ++b)
      for (int c = 1; a * b * c <= n; ++c) {
        const Coords G{a, b, c, n / (a * b * c)};
        if (a * b * c * G[3] != n) continue;
        if (Skua_get_msg_passing_type() == Skua_GRID) {
          Coords machine{1, 1, 1, 1};
          std::copy_n(Skua_get_allocated_dimensions(), Skua_get_allocated_number_of_dimensions(), machine.begin());
          if (G != machine) continue;
        } else
          ASSERT_EQ(Skua_declare_logical_topology(G.data(), Nd), Skua_SUCCESS);
        Layout::setLattSize(toArray({4 * G[0], 3 * G[1], G[2], 5 * G[3]}));
        Layout::create();
        ASSERT_EQ(toCoords(Layout::logicalSize()), G);
        SCOPED_TRACE(testing::Message() << "node grid " << G[0] << " " << G[1] << " " << G[2] << " " << G[3]);
        f();
        ++grids;
      }
  ASSERT_GT(grids, 0);
}
