// Shifts: moving whole fields, or the faces that a fused operator needs, by a fixed map from site to site.
#pragma once

#include "skua.h"
#include "wren_arrays.h"
#include "wren_layout.h"

#include <array>
#include <cstddef>
#include <memory>
#include <type_traits>
#include <vector>

namespace Wren {
// A one-to-one map of the lattice onto itself. sign +1: the site whose value lands at x; -1: the site that x's goes to.
class MapFunc
{
public:
  virtual ~MapFunc() = default;
  virtual multi1d<int> operator()(const multi1d<int>& x, int sign) const = 0;
  // The same without an array a site; maps that are made often define it too.
  virtual Coords at(const Coords& x, int sign) const { return toCoords((*this)(toArray(x), sign)); }
};

// One map for each direction from 0 to numArray() - 1.
class ArrayMapFunc
{
public:
  virtual ~ArrayMapFunc() = default;
  virtual multi1d<int> operator()(const multi1d<int>& x, int sign, int dir) const = 0;
  virtual int numArray() const = 0;
  virtual Coords at(const Coords& x, int sign, int dir) const { return toCoords((*this)(toArray(x), sign, dir)); }
};

// The next site along dir, forward for sign >= 1 and else backward, periodic.
class NearestNeighborMapFunc : public ArrayMapFunc
{
public:
  multi1d<int> operator()(const multi1d<int>& x, int sign, int dir) const override
  {
    return toArray(at(toCoords(x), sign, dir));
  }
  int numArray() const override { return Nd; }
  Coords at(const Coords& x, int sign, int dir) const override;
};

// The adaptors below refer to the function that they wrap.
class PackageMapFunc : public MapFunc
{
public:
  multi1d<int> operator()(const multi1d<int>& x, int sign) const override { return toArray(at(toCoords(x), sign)); }
  Coords at(const Coords& x, int sign) const override = 0;
};

// One direction of an array of maps, turned round where multiplier is -1.
class PackageArrayBiDirectionalMapFunc : public PackageMapFunc
{
public:
  PackageArrayBiDirectionalMapFunc(const ArrayMapFunc& f, int multiplier, int dir)
      : f(f), multiplier(multiplier), dir(dir)
  {
  }
  Coords at(const Coords& x, int sign) const override { return f.at(x, sign * multiplier, dir); }

private:
  const ArrayMapFunc& f;
  int multiplier, dir;
};

class PackageArrayMapFunc : public PackageArrayBiDirectionalMapFunc
{
public:
  PackageArrayMapFunc(const ArrayMapFunc& f, int dir) : PackageArrayBiDirectionalMapFunc(f, 1, dir) {}
};

class PackageBiDirectionalMapFunc : public PackageMapFunc
{
public:
  PackageBiDirectionalMapFunc(const MapFunc& f, int multiplier) : f(f), multiplier(multiplier) {}
  Coords at(const Coords& x, int sign) const override { return f.at(x, sign * multiplier); }

private:
  const MapFunc& f;
  int multiplier;
};

// The sites that receive: all of them, or those of one checkerboard.
enum class Receivers { even, odd, all };

// Slots first to last - 1 of a message buffer.
struct SlotRange
{
  int first, last;
  int size() const { return last - first; }
};

// One exchange with the neighbour nodes of a map: buffers of one slot a site and the messages on them.
// All nodes start the exchanges of their faces in the same order; a face has one exchange under way at a time.
class MapFace
{
public:
  struct Route
  {
    int sendNode, receiveNode;
    std::array<SlotRange, 3> send, receive; // by Receivers
  };

  MapFace(const Route& route, std::size_t bytesPerSite);
  ~MapFace();
  MapFace(const MapFace&) = delete;
  MapFace& operator=(const MapFace&) = delete;

  // Slot k starts at byte k * bytesPerSite, whichever part is exchanged. Aligned to 64 bytes.
  void* send() const { return sendBuffer; }
  const void* receive() const { return receiveBuffer; }

  void start(Receivers receivers = Receivers::all);
  void wait();

private:
  friend class Map;
  struct Messages
  {
    Skua_msgmem_t receiveMemory, sendMemory;
    Skua_msghandle_t handle;
  };
  Messages declare(Receivers receivers) const;

  Route route;
  std::size_t bytesPerSite;
  Skua_mem_t *sendMemory, *receiveMemory;
  void *sendBuffer, *receiveBuffer;
  std::array<Messages, 3> messages{}; // made at their first start
  Skua_msghandle_t underWay = nullptr;
};

// The tables of one map on this node, whose sites receive from at most one other node and send to at most one.
class Map
{
public:
  Map() = default;
  Map(Map&&) = default;
  Map& operator=(Map&&) = default;

  void make(const MapFunc& f);

  // result[i] = value(source of i) for every site of this node; the values don't depend on the result. Collective.
  template <class F, class T>
  requires std::is_trivially_copyable_v<T>
  void apply(const F& value, T* result) const;

  // The same of a field or a formula, as a new field (wren_shift.h).
  template <class F> auto operator()(const F& f) const { return moved(*this, f); }

  // What a kernel needs that does its own work on the way:
  //
  //   const auto face = map.face(bytes);            // kept by the map for the next caller once this one lets go of it
  //   for k in sendSlots(r):                        // pack
  //     send slot k = something of site sendList()[k]
  //   face->start(r); ...work on local sources...; face->wait();
  //   for every receiving site i:                   // V = Layout::sitesOnNode()
  //     s = sources()[i];  s < V ? local site s : receive slot s - V
  //
  // Both buffers are ordered by the index of the receiving site, so the slots for even receivers come first. On a map
  // within the node there are no slots, and start() and wait() do nothing.
  const std::vector<int>& sources() const { return source; }
  const std::vector<int>& sendList() const { return sends; }
  const std::vector<int>& receiveList() const { return receivers; } // the receiving site of each slot
  SlotRange sendSlots(Receivers r = Receivers::all) const { return route.send[static_cast<int>(r)]; }
  SlotRange receiveSlots(Receivers r = Receivers::all) const { return route.receive[static_cast<int>(r)]; }
  bool offNode() const { return !receivers.empty(); }
  int sendNode() const { return route.sendNode; }
  int receiveNode() const { return route.receiveNode; }
  std::shared_ptr<MapFace> face(std::size_t bytesPerSite) const;

private:
  std::vector<int> source, sends, receivers;
  MapFace::Route route{};
  mutable std::vector<std::shared_ptr<MapFace>> faces;
};

// One function for all sites, whether they stay or are sent: a formula then has the same bits on every node grid.
template <class F, class T>
[[gnu::noinline]] void gather(const std::vector<int>& sites, int sitesOnNode, const F& value, T* to)
{
  const int n = static_cast<int>(sites.size());
  const int* const site = sites.data();
  for (int i = 0; i < n; ++i)
    if (site[i] < sitesOnNode) to[i] = value(site[i]);
}

template <class F, class T>
requires std::is_trivially_copyable_v<T>
void Map::apply(const F& value, T* result) const
{
  const int V = static_cast<int>(source.size());
  if (!offNode()) return gather(source, V, value, result);

  const auto face = this->face(sizeof(T));
  gather(sends, V, value, static_cast<T*>(face->send()));
  face->start();
  gather(source, V, value, result);
  face->wait();
  const T* const received = static_cast<const T*>(face->receive());
  for (std::size_t k = 0; k < receivers.size(); ++k) result[receivers[k]] = received[k];
}

// A map and its inverse.
class BiDirectionalMap
{
public:
  void make(const MapFunc& f);
  const Map& map(int isign) const { return maps[(isign + 1) >> 1]; }
  template <class F> auto operator()(const F& f, int isign) const { return map(isign)(f); }

private:
  std::array<Map, 2> maps; // backward, forward
};

class ArrayMap
{
public:
  void make(const ArrayMapFunc& f);
  const Map& map(int dir) const { return maps[dir]; }
  template <class F> auto operator()(const F& f, int dir) const { return map(dir)(f); }

private:
  std::vector<Map> maps;
};

class ArrayBiDirectionalMap
{
public:
  void make(const ArrayMapFunc& f);
  const Map& map(int isign, int dir) const { return maps[(isign + 1) >> 1][dir]; }
  template <class F> auto operator()(const F& f, int isign, int dir) const { return map(isign, dir)(f); }

private:
  std::array<std::vector<Map>, 2> maps; // backward, forward
};

// The nearest neighbours: isign +1 brings the value of x + e_mu to x, -1 that of x - e_mu.
extern ArrayBiDirectionalMap shift;

void initDefaultMaps();
} // namespace Wren
