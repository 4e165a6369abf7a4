/*
 * Moves site data between a file on the primary node and the nodes that own the sites, in pieces
 * of bounded size. Each call of next() plans a piece: addRow() and startLine() walk the sites in
 * file order and cut them into rows with one owner each. Then read() or write() moves that piece.
 * All nodes walk the same order, so each knows its share without asking. The calls must go on
 * until next() returns false, as that last call waits for the sends still under way.
 */
#include "wren_io_fields.h"

#include "wren_util.h"

#include <algorithm>
#include <new>

namespace Wren::Internal {

static std::unique_ptr<char[]> memory(std::size_t bytes)
{
  std::unique_ptr<char[]> block(new (std::nothrow) char[bytes]);
  if (!block) Wren_error_exit("Unable to allocate recv_buf\n");
  return block;
}

static std::size_t volume(const Coords& extents)
{
  std::size_t sites = 1;
  for (int extent : extents) sites *= extent;
  return sites;
}

// A piece holds up to 256 KiB, but at least one site and at most all of them: with 288 bytes a
// site, 262144 / 288 gives 910 sites.
SitePieces::SitePieces(const SiteOrder& order, std::size_t size, std::size_t nmemb)
    : order(order), size(size), nmemb(nmemb), siteBytes(size * nmemb),
      capacity(std::clamp<std::size_t>((1 << 18) / siteBytes, 1, volume(order.extents) * order.fields)),
      step(order.checkerboards ? 2 : 1), parts(Layout::numNodes())
{
}

bool SitePieces::next()
{
  rows.clear();
  // Only the last piece's owners are reset, which spares a pass over all nodes.
  for (int owner : owners) parts[owner] = {};
  owners.clear();
  sites = 0;
  while (!atEnd && sites < capacity) addRow();
  // Each owner's sites lie together in the buffer, in order of first appearance: owners with 4 and
  // 6 sites start at 0 and 4.
  std::size_t start = 0;
  for (int owner : owners) {
    parts[owner].start = start;
    start += parts[owner].sites;
  }

  if (sites == 0) {
    for (Buffer& buffer : buffers) awaitSent(buffer);
    return false;
  }
  // A buffer with sends under way must not be overwritten, so the next one is taken, once its own
  // sends are done.
  if (!buffers[current].sent.empty()) current = (current + 1) % buffers.size();
  awaitSent(buffers[current]);
  if (!buffers[current].data) buffers[current].data = memory(capacity * siteBytes);
  return true;
}

// As far as the line, the owner's sites on it and the piece go.
void SitePieces::addRow()
{
  Coords x;
  for (int mu = 0; mu < Nd; ++mu) {
    x[mu] = order.origin[mu] + position[mu];
    if (x[mu] >= Layout::lattSize()[mu]) x[mu] %= Layout::lattSize()[mu]; // seldom, and a division each
  }
  const int edge = Layout::subgridLattSize()[0];
  const int length = std::min(order.extents[0] - position[0], edge - x[0] % edge);
  // With an edge of 8, x[0] = 5, a step of 2 and a long line, length is 3 and count is 2, for
  // sites 5 and 7. The position then moves on by 4 to 9, which keeps the parity.
  const int count = std::min<std::size_t>((length + step - 1) / step, capacity - sites);

  const int owner = Layout::nodeNumber(x);
  if (parts[owner].sites == 0) owners.push_back(owner);
  rows.push_back({x, field, count, owner, parts[owner].sites});
  parts[owner].sites += count;
  sites += count;
  position[0] += count * step;
  if (position[0] >= order.extents[0]) startLine();
}

void SitePieces::startLine()
{
  // Counts up like an odometer: a coordinate that reaches its extent returns to 0 and carries into
  // the next. After the last line comes the other parity, if there are two, and then the next
  // field.
  int mu = 1;
  while (mu < Nd && ++position[mu] == order.extents[mu]) position[mu++] = 0;
  if (mu == Nd && ++parity == step) {
    parity = 0;
    atEnd = ++field == order.fields;
  }
  // Makes the coordinate sum match the parity: position (1, 0, 0) in the other directions and
  // parity 0 start the line at 1.
  position[0] = order.checkerboards ? (position[1] + position[2] + position[3] + parity) % 2 : 0;
}

// The owner's part of the piece, from the primary node to the owner or back. It may be on its way when this returns.
void SitePieces::send(int owner)
{
  const Skua_msgmem_t data = Skua_declare_msgmem(dataOf(owner), parts[owner].sites * siteBytes);
  const Skua_msghandle_t message = Skua_declare_send_to(data, Layout::primaryNode() ? owner : 0, 0);
  Skua_free_msgmem(data);
  if (Skua_start(message) != Skua_SUCCESS) Wren_error_exit("sending sites failed\n");
  buffers[current].sent.push_back(message);
}

void SitePieces::awaitSent(Buffer& buffer)
{
  for (const Skua_msghandle_t message : buffer.sent) {
    Skua_wait(message);
    Skua_free_msghandle(message);
  }
  buffer.sent.clear();
}

void SitePieces::read(BinaryReader& file)
{
  const int me = Layout::nodeNumber();
  if (me != 0) {
    if (parts[me].sites) recvFromWait(dataOf(me), 0, parts[me].sites * siteBytes);
    return;
  }
  // With one owner, buffer order is file order and the sorting copy is saved.
  if (owners.size() == 1) {
    file.readArrayPrimaryNode(dataOf(owners[0]), size, nmemb * sites);
  } else {
    if (!inFileOrder) inFileOrder = memory(capacity * siteBytes);
    file.readArrayPrimaryNode(inFileOrder.get(), size, nmemb * sites);
    const char* data = inFileOrder.get();
    for (const Row& row : rows) {
      std::memcpy(dataOf(row), data, row.count * siteBytes);
      data += row.count * siteBytes;
    }
  }
  for (int owner : owners)
    if (owner != 0) send(owner);
}

void SitePieces::write(BinaryWriter& file)
{
  const int me = Layout::nodeNumber();
  if (me != 0) {
    if (parts[me].sites) send(me);
    return;
  }
  for (int owner : owners)
    if (owner != 0) recvFromWait(dataOf(owner), owner, parts[owner].sites * siteBytes);
  if (owners.size() == 1) return file.writeArray(dataOf(owners[0]), size, nmemb * sites);

  if (!inFileOrder) inFileOrder = memory(capacity * siteBytes);
  char* data = inFileOrder.get();
  for (const Row& row : rows) {
    std::memcpy(data, dataOf(row), row.count * siteBytes);
    data += row.count * siteBytes;
  }
  file.writeArray(inFileOrder.get(), size, nmemb * sites);
}

} // namespace Wren::Internal
