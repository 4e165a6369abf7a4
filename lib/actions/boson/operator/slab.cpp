#include "actions/boson/operator/slab.h"

#include <algorithm>
#include <span>

namespace Kestrel {
Slab::Slab(std::vector<int> nodeSites, const std::vector<Hop>& hops)
    : sites(std::move(nodeSites)), neighbor(sites.size() * hops.size()), hopCount(hops.size()), places(size())
{
  const int V = Layout::sitesOnNode();
  const auto isInner = [&](int site) {
    return std::ranges::all_of(hops, [&](const Hop& hop) { return shift.map(hop.sign, hop.mu).sources()[site] < V; });
  };
  inner = std::stable_partition(sites.begin(), sites.end(), isInner) - sites.begin();

  std::vector<int> place(V, -1); // of the node's sites, and behind them of the slots of one map
  for (int i = 0; i < size(); ++i) place[sites[i]] = i;

  for (int h = 0; h < hopCount; ++h) {
    const Map& map = shift.map(hops[h].sign, hops[h].mu);
    place.resize(V);
    if (map.offNode()) {
      // Sender and receiver of a slot lie in one slice: both nodes keep the same slots.
      Border border{{map.sendNode(), map.receiveNode(), {}, {}}, {}, places, h};
      for (const int site : map.sendList())
        if (place[site] >= 0) border.sent.push_back(place[site]);
      for (const int site : map.receiveList()) place.push_back(place[site] >= 0 ? places++ : -1);
      border.route.send.fill({0, places - border.firstPlace});
      border.route.receive = border.route.send;
      borders.push_back(std::move(border));
    }
    for (int i = 0; i < size(); ++i) neighbor[long(i) * hopCount + h] = place[map.sources()[sites[i]]];
  }
  planMoves();
  for (const int step : {0, 1}) planVisits(step);
}

// Site j takes the cell of the site i behind it if j is the last to read i on the way forward, and i the last to read j
// on the way back. Else, as at the edges, it gets a cell of its own.
void Slab::planMoves()
{
  const auto readOnlyBy = [this](int site, int first, int last) {
    return std::ranges::all_of(std::span(neighbors(site), hopCount), [=](int n) { return first <= n && n <= last; });
  };
  cells = size();
  for (int j = 0; j < size(); ++j) {
    const int i = neighbors(j)[hopCount - 1];
    moved.push_back(i < j && j < inner && readOnlyBy(i, 0, j) && readOnlyBy(j, i, inner - 1) ? i : cells++);
  }
}

void Slab::planVisits(int step)
{
  int firstPlace[2 * Nd] = {};
  for (const Border& border : borders) firstPlace[border.hop] = border.firstPlace;

  order[step] = poolArray<Visit>(size() + 1);
  for (int n = 0; n < size(); ++n) {
    const int i = step == 1 && n < inner ? inner - 1 - n : n;
    Visit& visit = order[step][n] = {i, cell(i, step), cell(i, step + 1), {}};
    for (int h = 0; h < hopCount; ++h) {
      const int place = neighbors(i)[h];
      visit.source[h] = place < size() ? cell(place, step) : ~(place - firstPlace[h]);
    }
  }
  order[step][size()] = order[step][size() - 1];
}
} // namespace Kestrel
