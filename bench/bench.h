// What the benchmarks share: the extents of one process, the best of several runs, and the memory's speed.
#pragma once

#include "kestrel.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>

namespace Kestrel {
// The least seconds a call, on the slowest process; others may use the machine.
template <class F> double bestTime(int repeats, const F& work)
{
  double least = 1e30;
  for (int run = 0; run < 7; ++run) {
    Skua_barrier();
    StopWatch watch;
    watch.start();
    for (int i = 0; i < repeats; ++i) work();
    Skua_barrier();
    watch.stop();
    least = std::min(least, watch.getTimeInSeconds() / repeats);
  }
  return least;
}

// GB/s of a = b + s c over 1 GB on all processes together, counting what the program reads and writes.
inline double triadSpeed()
{
  const long n = 40000000 / Layout::numNodes();
  std::vector<double> a(n, 1), b(n, 2), c(n, 3);
  const double seconds = bestTime(1, [&] {
    for (long i = 0; i < n; ++i) a[i] = b[i] + 1.1 * c[i];
  });
  return 24e-9 * n * Layout::numNodes() / seconds;
}
} // namespace Kestrel
