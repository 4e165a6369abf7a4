// What the benchmarks of operators and solvers share.
#pragma once

#include "kestrel.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <vector>

namespace Kestrel {
// The lattice of the arguments "x y z t", or with "each" before them as much on every process, in a row along time.
inline void createLattice(int argc, char** argv)
{
  const bool each = argc > 1 && !std::strcmp(argv[1], "each");
  const char* const* const extents = argv + (each ? 2 : 1);
  multi1d<int> L(Nd);
  for (int mu = 0; mu < Nd; ++mu) L[mu] = argc - each > Nd ? std::atoi(extents[mu]) : 8;
  if (each) L[3] *= Layout::numNodes();
  Layout::setLattSize(L);
  Layout::create();
}

// The least seconds of several runs, since others may use the machine.
template <class F> double bestTime(int runs, const F& work)
{
  double least = 1e30;
  for (int run = 0; run < runs; ++run) {
    Skua_barrier();
    StopWatch watch;
    watch.start();
    work();
    Skua_barrier();
    watch.stop();
    least = std::min(least, watch.getTimeInSeconds());
  }
  return least;
}

// GB/s of a = b + s c over 1 GB on all processes together, counting what the program reads and writes.
inline double triadSpeed()
{
  const long n = 40000000 / Layout::numNodes();
  std::vector<double> a(n, 1), b(n, 2), c(n, 3);
  const double seconds = bestTime(7, [&] {
    for (long i = 0; i < n; ++i) a[i] = b[i] + 1.1 * c[i];
  });
  return 24e-9 * n * Layout::numNodes() / seconds;
}
} // namespace Kestrel
