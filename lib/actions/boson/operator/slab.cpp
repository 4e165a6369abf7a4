#include "actions/boson/operator/slab.h"

#include <algorithm>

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
}
} // namespace Kestrel
