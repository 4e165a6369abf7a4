#include "wren_io_fields.h"

#include "wren_util.h"

#include <algorithm>
#include <new>

namespace Wren::Internal {

static std::size_t volume(const Coords& extents)
{
  std::size_t sites = 1;
  for (int extent : extents) sites *= extent;
  return sites;
}

SitePieces::SitePieces(const SiteOrder& order, std::size_t size, std::size_t nmemb)
    : order(order), size(size), nmemb(nmemb), siteBytes(size * nmemb),
      capacity(std::clamp<std::size_t>((1 << 18) / siteBytes, 1, volume(order.extents))),
      step(order.checkerboards ? 2 : 1), piece(new (std::nothrow) char[capacity * siteBytes]),
      message(new (std::nothrow) char[capacity * siteBytes])
{
  if (!piece || !message) Wren_error_exit("Unable to allocate recv_buf\n");
}

bool SitePieces::next()
{
  rows.clear();
  owners.clear();
  sites = 0;
  while (!atEnd && sites < capacity) addRow();
  std::sort(owners.begin(), owners.end());
  owners.erase(std::unique(owners.begin(), owners.end()), owners.end());
  return sites > 0;
}

// As far as the line, the owner's sites on it and the piece go.
void SitePieces::addRow()
{
  Coords x;
  for (int mu = 0; mu < Nd; ++mu) x[mu] = (order.origin[mu] + position[mu]) % Layout::lattSize()[mu];
  const int edge = Layout::subgridLattSize()[0];
  const int length = std::min(order.extents[0] - position[0], edge - x[0] % edge);
  const int count = std::min<std::size_t>((length + step - 1) / step, capacity - sites);

  rows.push_back({x, count, Layout::nodeNumber(x), sites});
  if (owners.empty() || owners.back() != rows.back().node) owners.push_back(rows.back().node);
  sites += count;
  position[0] += count * step;
  if (position[0] >= order.extents[0]) startLine();
}

void SitePieces::startLine()
{
  int mu = 1;
  while (mu < Nd && ++position[mu] == order.extents[mu]) position[mu++] = 0;
  if (mu == Nd && ++parity == step) atEnd = true;
  position[0] = order.checkerboards ? (position[1] + position[2] + position[3] + parity) % 2 : 0;
}

// One owner's rows, in one message. A piece of a single owner goes as it lies.
void SitePieces::move(int owner, int from, int to)
{
  if (owners.size() == 1) return route(piece.get(), from, to, sites * siteBytes);
  const auto forEachRow = [&](auto copy) {
    std::size_t packed = 0;
    for (const Row& row : rows) {
      if (row.node != owner) continue;
      copy(piece.get() + row.place * siteBytes, message.get() + packed, row.count * siteBytes);
      packed += row.count * siteBytes;
    }
    return packed;
  };
  const int me = Layout::nodeNumber();
  const std::size_t bytes = forEachRow([=](const char* data, char* packed, std::size_t n) {
    if (me == from) std::memcpy(packed, data, n);
  });
  route(message.get(), from, to, bytes);
  if (me == to) forEachRow([](char* data, const char* packed, std::size_t n) { std::memcpy(data, packed, n); });
}

void SitePieces::read(BinaryReader& file)
{
  file.readArrayPrimaryNode(piece.get(), size, nmemb * sites);
  for (int owner : owners)
    if (owner != 0) move(owner, 0, owner);
}

void SitePieces::write(BinaryWriter& file)
{
  for (int owner : owners) {
    if (owner == 0) continue;
    int ready = 0;
    clearToSend(&ready, sizeof ready, owner);
    move(owner, owner, 0);
  }
  file.writeArray(piece.get(), size, nmemb * sites);
}

} // namespace Wren::Internal
