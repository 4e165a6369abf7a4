/*
 * Solves the systems in groups of at most columnsAtOnce(), so that only one group's fields exist
 * at a time. In each group all sources are made, then solved together, then handed over in order.
 */
#include "solve_columns_s.h"

namespace Kestrel {
void solveColumns(const SystemSolver<LatticeStaggeredFermion>& solver, int n,
                  const std::function<void(int, LatticeStaggeredFermion&)>& source,
                  const std::function<void(int)>& announce, const std::function<void(int, SolvedColumn&)>& take)
{
  for (int first = 0; first < n; first += solver.columnsAtOnce()) {
    // The last group may be smaller: 30 systems at 12 a time make groups of 12, 12 and 6.
    const int count = std::min(solver.columnsAtOnce(), n - first);
    std::vector<LatticeStaggeredFermion> chi(count), psi(count);
    for (int c = 0; c < count; ++c) {
      source(first + c, chi[c]);
      psi[c] = zero;
    }
    StopWatch watch;
    watch.start();
    const auto results = solver.solveAnnounced(psi, chi, [&](int c) { announce(first + c); });
    watch.stop();
    for (int c = 0; c < count; ++c) {
      SolvedColumn column{std::move(chi[c]), std::move(psi[c]), results[c], watch.getTimeInSeconds() / count};
      take(first + c, column);
    }
  }
}
} // namespace Kestrel
