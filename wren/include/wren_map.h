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
// A one-to-one map of the lattice onto itself, along which values move. For sign +1, gives the site whose value moves
// to x; for sign -1, the site to which the value at x moves.
class MapFunc
{
public:
  virtual ~MapFunc() = default;
  virtual multi1d<int> operator()(const multi1d<int>& x, int sign) const = 0;
  // Maps the site x by operator(), which allocates an array. Maps that are made often should override this.
  virtual Coords at(const Coords& x, int sign) const { return toCoords((*this)(toArray(x), sign)); }
};

// One map of the lattice onto itself for each direction from 0 to numArray() - 1.
class ArrayMapFunc
{
public:
  virtual ~ArrayMapFunc() = default;
  virtual multi1d<int> operator()(const multi1d<int>& x, int sign, int dir) const = 0;
  virtual int numArray() const = 0;
  virtual Coords at(const Coords& x, int sign, int dir) const { return toCoords((*this)(toArray(x), sign, dir)); }
};

// Maps a site to its nearest neighbour along direction dir: the forward one if sign >= 1, else the backward one.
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

// A map from site to site for which a derived class writes only at(). operator() calls it and converts the coordinates.
class PackageMapFunc : public MapFunc
{
public:
  multi1d<int> operator()(const multi1d<int>& x, int sign) const override { return toArray(at(toCoords(x), sign)); }
  Coords at(const Coords& x, int sign) const override = 0;
};

// An ArrayMapFunc such as NearestNeighborMapFunc, for one fixed direction. Multiplier -1 inverts the map. The
// ArrayMapFunc has to outlive this object.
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

// Wraps a map from site to site, and inverts it if multiplier is -1. The wrapped map has to outlive this object.
class PackageBiDirectionalMapFunc : public PackageMapFunc
{
public:
  PackageBiDirectionalMapFunc(const MapFunc& f, int multiplier) : f(f), multiplier(multiplier) {}
  Coords at(const Coords& x, int sign) const override { return f.at(x, sign * multiplier); }

private:
  const MapFunc& f;
  int multiplier;
};

// The sites that get values from another node in an exchange: the even ones, the odd ones, or all.
enum class Receivers { even, odd, all };

// The slots from first to last - 1 of a message buffer, which has one slot for each site.
struct SlotRange
{
  int first, last;
  int size() const { return last - first; }
};

// The message buffers through which a map exchanges site values with other nodes, one slot for each site. Carries one
// exchange at a time, and all nodes have to start their exchanges in the same order.
class MapFace
{
public:
  struct Route
  {
    int sendNode, receiveNode;
    std::array<SlotRange, 3> send, receive; // indexed by Receivers
  };

  MapFace(const Route& route, std::size_t bytesPerSite);
  ~MapFace();
  MapFace(const MapFace&) = delete;
  MapFace& operator=(const MapFace&) = delete;

  // The buffer to fill before an exchange starts, with a slot of bytesPerSite bytes for each site. Slots keep their
  // places even if only a part of them is sent. Aligned to 64 bytes.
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

// Moves fields along a one-to-one map of the lattice. On each node, values come from at most one other node and go to
// at most one.
class Map
{
public:
  Map() = default;
  Map(Map&&) = default;
  Map& operator=(Map&&) = default;

  void make(const MapFunc& f);

  // Moves values along the map: result[i] = value(j) for every site i, where j is the site whose value comes to i.
  // value(j) is computed on the node that owns j, and must not depend on the result. Collective.
  template <class F, class T>
  requires std::is_trivially_copyable_v<T>
  void apply(const F& value, T* result) const;

  // Moves a field or formula f: the result at site x is f at site m(x, +1), where m is the MapFunc that this map was
  // made from. Collective. Needs wren_shift.h.
  template <class F> auto operator()(const F& f) const { return moved(*this, f); }

  // --- For kernels that work while values travel (r is a Receivers, V is Layout::sitesOnNode()) ---
  //
  //   const auto face = map.face(bytes);
  //   for k in sendSlots(r):                        // pack
  //     send slot k = something of site sendList()[k]
  //   face->start(r); ...work on local sources...; face->wait();
  //   for every receiving site i:
  //     s = sources()[i];  s < V ? local site s : receive slot s - V
  //
  // Slots are ordered by the index of the receiving site, so those for even receivers come first. On a map within the
  // node there are no slots, and start() and wait() do nothing.

  // For each local site, the number of the site whose value comes to it. Numbers from Layout::sitesOnNode() on are the
  // slots of the receive buffer, which holds the values from another node.
  const std::vector<int>& sources() const { return source; }
  const std::vector<int>& sendList() const { return sends; }        // the local site of each slot that is sent
  const std::vector<int>& receiveList() const { return receivers; } // the receiving site of each slot
  SlotRange sendSlots(Receivers r = Receivers::all) const { return route.send[static_cast<int>(r)]; }
  SlotRange receiveSlots(Receivers r = Receivers::all) const { return route.receive[static_cast<int>(r)]; }
  bool offNode() const { return !receivers.empty(); }
  int sendNode() const { return route.sendNode; }
  int receiveNode() const { return route.receiveNode; }

  // Message buffers for values of bytesPerSite bytes. The map keeps them, and gives them out again once no caller holds
  // them.
  std::shared_ptr<MapFace> face(std::size_t bytesPerSite) const;

private:
  std::vector<int> source, sends, receivers;
  MapFace::Route route{};
  mutable std::vector<std::shared_ptr<MapFace>> faces;
};

// Computes to[i] = value(sites[i]) for every i whose site is on this node. Never inlined, so that a shift computes all
// values with the same machine code, and rounds them alike on every node grid.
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

// A one-to-one map of the lattice and its inverse.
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

// Moves fields to the nearest neighbours: shift(f, +1, mu) at x is f at x + e_mu, shift(f, -1, mu) is f at x - e_mu.
extern ArrayBiDirectionalMap shift;

void initDefaultMaps();
} // namespace Wren
