// A propagator carried along all paths of links up to some length, for building blocks and vertices.
#pragma once

#include "util/gauge/neighbors.h"

#include <algorithm>

namespace Kestrel {
// A path is a list of codes, its first link first: mu for a step forward, F'(x) = U_mu(x - mu)^+ F(x - mu), and mu + 4
// for one backward, F'(x) = U_mu(x) F(x + mu).
inline constexpr int linkCodes = 2 * Nd;
constexpr int reversedLink(int code) { return (code + Nd) % linkCodes; }

// Chooses among paths. Both flags come true: the first asks for this path, the second for those that continue it.
template <class Code>
using LinkPattern = void (*)(bool& DoThisPattern, bool& DoFurtherPatterns, multi1d<Code>& LinkDirs);
template <class Code> void AllLinkPatterns(bool& DoThisPattern, bool& DoFurtherPatterns, multi1d<Code>&)
{
  DoThisPattern = DoFurtherPatterns = true;
}

template <class F> double secondsOf(F work)
{
  StopWatch watch;
  watch.start();
  work();
  watch.stop();
  return watch.getTimeInSeconds();
}

// The time of a step as a line on the console.
inline void printSeconds(const char* text, double seconds) { WrenIO::cout << text << seconds << " seconds\n"; }

// What it took to add a link to one path.
struct LinkTimes
{
  double total = 0;  // with all longer paths
  double shifts = 0; // of this link alone
  int shiftCalls = 0;
};

template <class Code> class LinkPaths
{
public:
  using Report = void (*)(const LinkTimes&);

  LinkPaths(const GaugeField& U, int MaxNLinks, LinkPattern<Code> pattern, Report report)
      : MaxNLinks(MaxNLinks), pattern(pattern), report(report), U(U), arriving(MaxNLinks > 0 ? Nd : 0)
  {
    for (int mu = 0; mu < arriving.size(); ++mu) arriving[mu] = adj(neighbor(U[mu], BACKWARD, mu));
  }

  // visit(path, quark) for the paths that continue LinkDirs, along which F has come: depth first, by their codes, and
  // never straight back. quark is the carried propagator as a formula. Collective.
  template <class Visit>
  void AddLinks(const LatticePropagator& F, const multi1d<Code>& LinkDirs, const Visit& visit) const
  {
    const int N = LinkDirs.size();
    if (N == MaxNLinks) return;
    multi1d<Code> path(N + 1);
    std::copy_n(LinkDirs.begin(), N, path.begin());

    LinkTimes times;
    times.total = secondsOf([&] {
      for (int code = 0; code < linkCodes; ++code) {
        if (N > 0 && code == reversedLink(LinkDirs[N - 1])) continue;
        path[N] = static_cast<Code>(code);
        bool DoThisPattern = true, DoFurtherPatterns = true;
        pattern(DoThisPattern, DoFurtherPatterns, path);

        if (DoFurtherPatterns && N + 1 < MaxNLinks) {
          LatticePropagator next;
          times.shifts += secondsOf([&] { next = carried(F, code); });
          if (DoThisPattern) visit(path, Wren_identity(next));
          AddLinks(next, path, visit);
        } else if (DoThisPattern) // six paths of seven end here: they are used as they are formed, and never stored
          visit(path, carried(F, code));
        times.shiftCalls += DoThisPattern || DoFurtherPatterns;
      }
    });
    report(times);
  }

private:
  auto carried(const LatticePropagator& F, int code) const
  {
    const int mu = code % Nd;
    return (code < Nd ? arriving : U)[mu] * neighbor(F, code < Nd ? BACKWARD : FORWARD, mu);
  }

  int MaxNLinks;
  LinkPattern<Code> pattern;
  Report report;
  const GaugeField& U;
  GaugeField arriving; // U_mu(x - mu)^+
};
} // namespace Kestrel
