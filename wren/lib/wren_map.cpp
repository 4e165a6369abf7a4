#include "wren_map.h"

#include "wren_util.h"

#include <sys/mman.h>

#include <algorithm>
#include <map>
#include <utility>

namespace Wren {
ArrayBiDirectionalMap shift;

namespace {
template <class T> T* obtained(T* p, const char* message)
{
  if (!p) Wren_error_exit("%s", message);
  return p;
}

// The buffers of faces lie together in huge pages. Between the processes of one machine the system pins every page of a
// message before it copies it, which for small pages takes as long as the copy.
class FaceMemory
{
public:
  static FaceMemory& instance()
  {
    static FaceMemory& neverDestroyed = *new FaceMemory;
    return neverDestroyed;
  }

  // The block that a buffer is cut from, and the buffer.
  std::pair<Skua_mem_t*, void*> take(std::size_t bytes, const char* failure)
  {
    bytes = roundUp(bytes, 64);
    if (!open || bytes > left) {
      left = roundUp(bytes + 1, hugePage);
      open = obtained(Skua_allocate_aligned_memory(left, hugePage, 6), failure);
      next = static_cast<char*>(Skua_get_memory_pointer(open));
      madvise(next, left, MADV_HUGEPAGE);
    }
    ++buffers[open];
    left -= bytes;
    return {open, std::exchange(next, next + bytes)};
  }
  void giveBack(Skua_mem_t* block)
  {
    if (--buffers[block] > 0) return;
    buffers.erase(block);
    if (block == open) open = nullptr;
    Skua_free_memory(block);
  }

private:
  static constexpr std::size_t hugePage = 2 << 20;
  static std::size_t roundUp(std::size_t n, std::size_t unit) { return (n + unit - 1) / unit * unit; }

  std::map<Skua_mem_t*, int> buffers; // in use, by block
  Skua_mem_t* open = nullptr;         // the block with room
  char* next = nullptr;
  std::size_t left = 0;
};

[[noreturn]] void refuse(const Coords& x, int sign)
{
  Wren_error_exit("Map: the map function is not one-to-one: see sign %d at (%d, %d, %d, %d)", sign, x[0], x[1], x[2],
                  x[3]);
}

// The image of x on another node. It has to lead back to x: only then does every message fit its buffer.
Coords imageElsewhere(const MapFunc& f, const Coords& x, int sign)
{
  const Coords y = f.at(x, sign);
  for (int mu = 0; mu < Nd; ++mu)
    if (y[mu] < 0 || y[mu] >= Layout::lattSize()[mu]) refuse(x, sign);
  if (Layout::localIndex(y) >= 0 || f.at(y, -sign) != x) refuse(x, sign);
  return y;
}

// Slots come in the order of their receiving sites, and even sites come before odd ones.
std::array<SlotRange, 3> splitSlots(int even, int all) { return {{{0, even}, {even, all}, {0, all}}}; }
} // namespace

Coords NearestNeighborMapFunc::at(const Coords& x, int sign, int dir) const
{
  const int L = Layout::lattSize()[dir], next = x[dir] + (sign >= 1 ? 1 : -1);
  const int wrapped = next == L ? 0 : next < 0 ? L - 1 : next;
  Coords y;
  for (int mu = 0; mu < Nd; ++mu) y[mu] = mu == dir ? wrapped : x[mu];
  return y;
}

MapFace::MapFace(const Route& route, std::size_t bytesPerSite) : route(route), bytesPerSite(bytesPerSite)
{
  FaceMemory& memory = FaceMemory::instance();
  std::tie(sendMemory, sendBuffer) =
      memory.take(route.send[2].last * bytesPerSite, "Unable to allocate send_buf_mem\n");
  std::tie(receiveMemory, receiveBuffer) =
      memory.take(route.receive[2].last * bytesPerSite, "Unable to allocate recv_buf_mem\n");
}

// A map may live until the process exits, after message passing has ended: its messages are then left alone.
MapFace::~MapFace()
{
  if (!Skua_is_initialized()) return;
  for (const Messages& m : messages) {
    Skua_free_msghandle(m.handle);
    Skua_free_msgmem(m.sendMemory);
    Skua_free_msgmem(m.receiveMemory);
  }
  FaceMemory::instance().giveBack(sendMemory);
  FaceMemory::instance().giveBack(receiveMemory);
}

MapFace::Messages MapFace::declare(Receivers receivers) const
{
  const auto part = [&](void* buffer, const SlotRange& slots, const char* message) {
    char* const first = static_cast<char*>(buffer) + slots.first * bytesPerSite;
    return obtained(Skua_declare_msgmem(first, slots.size() * bytesPerSite), message);
  };
  const int r = static_cast<int>(receivers);
  Messages m;
  m.receiveMemory = part(receiveBuffer, route.receive[r], "Skua_declare_msgmem for msg[0] failed in Map::operator()\n");
  m.sendMemory = part(sendBuffer, route.send[r], "Skua_declare_msgmem for msg[1] failed in Map::operator()\n");
  const Skua_msghandle_t both[] = {obtained(Skua_declare_receive_from(m.receiveMemory, route.receiveNode, 0),
                                            "Skua_declare_receive_from for mh_a[0] failed in Map::operator()\n"),
                                   obtained(Skua_declare_send_to(m.sendMemory, route.sendNode, 0),
                                            "Skua_declare_send_to for mh_a[1] failed in Map::operator()\n")};
  m.handle = obtained(Skua_declare_multiple(both, 2), "Skua_declare_multiple for mh failed in Map::operator()\n");
  return m;
}

void MapFace::start(Receivers receivers)
{
  if (route.receive[2].size() == 0) return;
  Messages& m = messages[static_cast<int>(receivers)];
  if (!m.handle) m = declare(receivers);
  underWay = m.handle;
  if (const Skua_status_t status = Skua_start(underWay)) Wren_error_exit("%s", Skua_error_string(status));
}

void MapFace::wait()
{
  if (!underWay) return;
  if (const Skua_status_t status = Skua_wait(underWay)) Wren_error_exit("%s", Skua_error_string(status));
  underWay = nullptr;
}

void Map::make(const MapFunc& f)
{
  *this = Map();
  const int V = Layout::sitesOnNode(), here = Layout::nodeNumber();
  int sendNode = here, receiveNode = here;

  source.resize(V);
  std::vector<bool> staysHere(V);
  Layout::forEachSite([&](int i, const Coords& x) {
    const int local = Layout::localIndex(f.at(x, +1));
    if (local >= 0) {
      if (staysHere[local]) refuse(x, +1);
      staysHere[local] = true;
      source[i] = local;
      return;
    }
    const int node = Layout::nodeNumber(imageElsewhere(f, x, +1));
    if (receiveNode != here && receiveNode != node) Wren_error_exit("Map: for now only allow 1 destination node");
    receiveNode = node;
    source[i] = V + static_cast<int>(receivers.size());
    receivers.push_back(i);
  });
  if (receivers.empty()) return; // then every site stays here

  // The neighbour's sites that receive, each with its source here, in the neighbour's order.
  std::vector<std::pair<int, int>> sent;
  Layout::forEachSite([&](int i, const Coords& x) {
    if (staysHere[i]) return;
    const Coords d = imageElsewhere(f, x, -1);
    const int node = Layout::nodeNumber(d);
    if (sendNode != here && sendNode != node) Wren_error_exit("Map: for now only allow receives from 1 node");
    sendNode = node;
    sent.emplace_back(Layout::linearSiteIndex(d), i);
  });
  std::sort(sent.begin(), sent.end());
  for (const auto& [receiver, site] : sent) sends.push_back(site);

  const auto isEven = [V](int site) { return site < V / 2; };
  const auto evenSent = std::count_if(sent.begin(), sent.end(), [&](const auto& s) { return isEven(s.first); });
  const auto evenReceived = std::count_if(receivers.begin(), receivers.end(), isEven);
  route = {sendNode, receiveNode, splitSlots(evenSent, sent.size()), splitSlots(evenReceived, receivers.size())};
}

// Free faces of this size are those that only the map holds.
std::shared_ptr<MapFace> Map::face(std::size_t bytesPerSite) const
{
  for (const auto& face : faces)
    if (face->bytesPerSite == bytesPerSite && face.use_count() == 1) return face;
  return faces.emplace_back(std::make_shared<MapFace>(route, bytesPerSite));
}

void BiDirectionalMap::make(const MapFunc& f)
{
  maps[0].make(PackageBiDirectionalMapFunc(f, -1));
  maps[1].make(PackageBiDirectionalMapFunc(f, +1));
}

void ArrayMap::make(const ArrayMapFunc& f)
{
  maps = std::vector<Map>(f.numArray());
  for (int dir = 0; dir < f.numArray(); ++dir) maps[dir].make(PackageArrayMapFunc(f, dir));
}

void ArrayBiDirectionalMap::make(const ArrayMapFunc& f)
{
  maps = {std::vector<Map>(f.numArray()), std::vector<Map>(f.numArray())};
  for (int dir = 0; dir < f.numArray(); ++dir) {
    maps[0][dir].make(PackageArrayBiDirectionalMapFunc(f, -1, dir));
    maps[1][dir].make(PackageArrayBiDirectionalMapFunc(f, +1, dir));
  }
}

void initDefaultMaps() { shift.make(NearestNeighborMapFunc()); }
} // namespace Wren
