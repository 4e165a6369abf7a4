// A propagator carried along all paths of links up to some length, for building blocks and vertices.
#pragma once

#include "meas/hadron/quark_rows.h"

#include <functional>
#include <span>

namespace Kestrel {
// The number of codes for the direction of a link: mu, from 0 to 3, is forward, and mu + 4 is backward.
inline constexpr int linkCodes = 2 * Nd;
constexpr int reversedLink(int code) { return (code + Nd) % linkCodes; }

// A function that selects paths of links. It gets a path, LinkDirs, and sets two flags: DoThisPattern to use it, and
// DoFurtherPatterns to go on to longer paths that begin with it.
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

// Prints how long a step took, as a line on the console.
inline void printSeconds(const char* text, double seconds) { WrenIO::cout << text << seconds << " seconds\n"; }

// Times in seconds of one call of LinkPaths::AddLinks().
struct LinkTimes
{
  double total = 0;  // with all work on the longer paths
  double shifts = 0; // of the propagator over one more link
  int shiftCalls = 0;
};

template <class Code> struct QuarkOnPath
{
  multi1d<Code> LinkDirs;
  CarriedQuark F;
};

// Carries a propagator along all paths of up to MaxNLinks links, depth first, and shows it to a visitor on each. A path
// never turns straight back.
template <class Code> class LinkPaths
{
public:
  // A function that gets propagators, each with the path of links that it was carried along. Paths that differ in their
  // last link alone may come in one call, to share one pass over the memory.
  using Visit = std::function<void(std::span<const QuarkOnPath<Code>>)>;
  using Report = void (*)(const LinkTimes&);

  LinkPaths(const GaugeField& U, int MaxNLinks, LinkPattern<Code> pattern, Visit visit, Report report)
      : MaxNLinks(MaxNLinks), pattern(pattern), visit(visit), report(report), U(U), arriving(MaxNLinks > 0 ? Nd : 0)
  {
    for (int mu = 0; mu < arriving.size(); ++mu) arriving[mu] = adj(neighbor(U[mu], BACKWARD, mu));
  }

  void visitStored(const LatticeQuarkRows& F, const multi1d<Code>& LinkDirs = {}) const
  {
    const QuarkOnPath<Code> quark{LinkDirs, CarriedQuark(F)};
    visit({&quark, 1});
  }

  // Extends the path LinkDirs link by link, and calls visit() with the propagator at the end of every longer path. F is
  // the propagator at the end of LinkDirs itself. Collective.
  void AddLinks(const LatticeQuarkRows& F, const multi1d<Code>& LinkDirs = {}) const
  {
    const int N = LinkDirs.size();
    if (N == MaxNLinks) return;
    multi1d<Code> path(N + 1);
    for (int i = 0; i < N; ++i) path[i] = LinkDirs[i];

    std::vector<QuarkOnPath<Code>> ends;
    const auto visitEnds = [&] {
      if (!ends.empty()) visit(ends);
      ends.clear();
    };
    LinkTimes times;
    times.total = secondsOf([&] {
      for (int code = 0; code < linkCodes; ++code) {
        if (N > 0 && code == reversedLink(LinkDirs[N - 1])) continue;
        path[N] = static_cast<Code>(code);
        bool DoThisPattern = true, DoFurtherPatterns = true;
        pattern(DoThisPattern, DoFurtherPatterns, path);
        times.shiftCalls += DoThisPattern || DoFurtherPatterns;

        if (DoFurtherPatterns && N + 1 < MaxNLinks) {
          visitEnds();
          LatticeQuarkRows next;
          times.shifts += secondsOf([&] { store(next, carried(F, code)); });
          if (DoThisPattern) visitStored(next, path);
          AddLinks(next, path);
        } else if (DoThisPattern)
          times.shifts += secondsOf([&] { ends.push_back({path, carried(F, code)}); });
      }
      visitEnds();
    });
    report(times);
  }

private:
  // Carries F over one link: U_mu(x - mu)^+ F(x - mu) forward, U_mu(x) F(x + mu) backward.
  CarriedQuark carried(const LatticeQuarkRows& F, int code) const
  {
    const int mu = code % Nd;
    return code < Nd ? CarriedQuark(arriving[mu], F, BACKWARD, mu) : CarriedQuark(U[mu], F, FORWARD, mu);
  }

  static void store(LatticeQuarkRows& field, const CarriedQuark& F)
  {
    forEachSite(all, [&](int i) { F.at(i, field.elem(i)); });
  }

  int MaxNLinks;
  LinkPattern<Code> pattern;
  Visit visit;
  Report report;
  const GaugeField& U;
  GaugeField arriving; // U_mu(x - mu)^+
};
} // namespace Kestrel
