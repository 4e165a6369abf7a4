#include "wren_stencil.h"

#include "wren_util.h"

namespace Wren {
namespace {
// The sites of a checkerboard in blocks, each walked along t. Three time slices of a block fit the core's own cache, so
// that a site comes from the memory about twice for its eight readers. Rows along x are cut last, since they lie in one
// piece; but a block of fewer than eight has more neighbours outside than its visits can fetch.
std::vector<int> blockedOrder(int cb, int siteBytes)
{
  constexpr long sliceBytes = 96 << 10, largestSliceBytes = 384 << 10, fewestRows = 2 * 4;
  const multi1d<int>& L = Layout::subgridLattSize();
  const int row = L[0] / 2;
  int blockX = row, blockY = L[1], blockZ = L[2];
  const auto halve = [](int& extent) { extent = (extent + 1) / 2; };
  const auto bytes = [&] { return long(siteBytes) * blockX * blockY * blockZ; };
  while (bytes() > sliceBytes && blockY * blockZ > fewestRows) halve(blockY >= blockZ ? blockY : blockZ);
  while (bytes() > largestSliceBytes && blockX > 2) halve(blockX);

  std::vector<int> order;
  for (int z0 = 0; z0 < L[2]; z0 += blockZ)
    for (int y0 = 0; y0 < L[1]; y0 += blockY)
      for (int x0 = 0; x0 < row; x0 += blockX)
        for (int t = 0; t < L[3]; ++t)
          for (int z = z0; z < std::min(z0 + blockZ, L[2]); ++z)
            for (int y = y0; y < std::min(y0 + blockY, L[1]); ++y)
              for (int x = x0; x < std::min(x0 + blockX, row); ++x)
                order.push_back(rb[cb].start() + x + row * (y + L[1] * (z + L[2] * t)));
  return order;
}
} // namespace

void returnFaces(std::span<const Map* const> maps, std::span<const std::shared_ptr<MapFace>> faces, Receivers receivers,
                 std::size_t bytesPerSite)
{
  const auto obtained = [](auto* declared) {
    if (!declared) Wren_error_exit("Unable to declare the messages that return a halo");
    return declared;
  };
  std::vector<Skua_msgmem_t> memory;
  const auto part = [&](const void* buffer, const SlotRange& slots) {
    char* const first = static_cast<char*>(const_cast<void*>(buffer)) + slots.first * bytesPerSite;
    return memory.emplace_back(obtained(Skua_declare_msgmem(first, slots.size() * bytesPerSite)));
  };

  std::vector<Skua_msghandle_t> messages;
  for (std::size_t d = 0; d < faces.size(); ++d) {
    if (!faces[d]) continue;
    const Map& map = *maps[d];
    const Skua_msgmem_t in = part(faces[d]->send(), map.sendSlots(receivers)),
                        out = part(faces[d]->receive(), map.receiveSlots(receivers));
    messages.push_back(obtained(Skua_declare_receive_from(in, map.sendNode(), 0)));
    messages.push_back(obtained(Skua_declare_send_to(out, map.receiveNode(), 0)));
  }
  if (messages.empty()) return;

  const Skua_msghandle_t together = obtained(Skua_declare_multiple(messages.data(), messages.size()));
  for (const auto step : {Skua_start, Skua_wait})
    if (const Skua_status_t status = step(together)) Wren_error_exit("%s", Skua_error_string(status));
  Skua_free_msghandle(together);
  std::ranges::for_each(memory, Skua_free_msgmem);
}

void Stencil::planVisits(int cb, int siteBytes)
{
  const int V = Layout::sitesOnNode(),
            recent = std::max(1, (512 << 10) / siteBytes); // visits after which a site is taken for gone
  std::vector<int> order = blockedOrder(cb, siteBytes), lastRead(V, -recent);

  // Work that needs no other node comes first, while the messages travel. Only as much is sorted so as the cache holds:
  // sites that are visited apart from their neighbours cost a second read.
  std::stable_partition(order.begin(), order.begin() + std::min<int>(order.size(), recent), [&](int site) {
    return std::ranges::all_of(maps, [&](const Map* map) { return map->sources()[site] < V; });
  });

  Checkerboard& board = boards[cb];
  board.interior = board.count = order.size();
  order.resize(board.count + spare, order.back());

  const auto reads = [&](int site) {
    board.firstRead = std::min(board.firstRead, site);
    board.lastRead = std::max(board.lastRead, site);
  };
  for (const Map* map : maps) {
    const SlotRange slots = map->sendSlots(receiversOn(cb));
    for (int k = slots.first; k < slots.last; ++k) reads(map->sendList()[k]);
  }

  std::vector<std::pair<int, int>> cold; // a visit, and a site that it would wait for
  board.neighbour.reserve(order.size() * maps.size());
  for (int n = 0; n < std::ssize(order); ++n)
    for (const Map* map : maps) {
      const int source = map->sources()[order[n]];
      board.neighbour.push_back(source < V ? source : ~(source - V));
      if (source >= V) {
        board.interior = std::min(board.interior, n);
        continue;
      }
      reads(source);
      if (n - std::exchange(lastRead[source], n) >= recent) cold.emplace_back(n, source);
    }

  // Each is fetched by the latest visit that is early enough and has room. Room left over repeats the last fetch.
  constexpr int longestLead = 64;
  board.visits.resize(order.size());
  int fetched = rb[1 - cb].start();
  for (int n = order.size() - 1; n >= 0; --n) {
    board.visits[n].site = order[n];
    while (!cold.empty() && cold.back().first > n + longestLead) cold.pop_back();
    for (int& fetch : board.visits[n].fetch) {
      if (!cold.empty() && cold.back().first >= n + ahead) fetched = cold.back().second, cold.pop_back();
      fetch = fetched;
    }
  }
}

void Stencil::requireSites(const OrderedSubset& s, int cb) const
{
  if (s.start() > boards[cb].firstRead || s.end() < boards[cb].lastRead)
    Wren_error_exit("A stencil's field has to live on all sites that it reads");
}

Stencil::Stencil(std::vector<const Map*> neighbours, const std::function<LatticeColorMatrix(int)>& link, int siteBytes)
    : maps(std::move(neighbours))
{
  const int points = maps.size();
  for (int cb = 0; cb < 2; ++cb) {
    planVisits(cb, siteBytes);
    boards[cb].links = poolArray<Link>(std::size_t(laneGroups(boards[cb].visits.size())) * points);
  }
  for (int d = 0; d < points; ++d) {
    const LatticeColorMatrix u = link(d);
    for (Checkerboard& board : boards)
      for (long n = 0; n < laneGroups(board.count) * complexLaneCount; ++n) {
        const auto& matrix = u.elem(board.visits[n].site).elem();
        Link& to = board.links[n / complexLaneCount * points + d];
        for (int k = 0; k < Nc * Nc; ++k) to[k].set(n % complexLaneCount, matrix.elem(k / Nc, k % Nc));
      }
  }
}
} // namespace Wren
