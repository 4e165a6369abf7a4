// How the lattice is spread over the nodes, and where each of its sites lives.
#pragma once

#include "wren_arrays.h"
#include "wren_config.h"

#include <array>
#include <map>

namespace Wren {
template <class T> class OLattice;
template <class T> class PScalar;
template <class T> class RScalar;

// The coordinates of a site or of a node in its grid. Loops over many sites use this in place of a multi1d<int>, which
// allocates.
using Coords = std::array<int, Nd>;

Coords toCoords(const multi1d<int>& x);
multi1d<int> toArray(const Coords& x);

// The coordinates of the site with this number in a box, where the first coordinate runs fastest. A Point is a Coords,
// or a multi1d<int> of any length.
template <class Point> Point crtesn(int index, const Point& extents)
{
  Point x = extents;
  for (int mu = 0; mu < int(extents.size()); ++mu) {
    x[mu] = index % extents[mu];
    index /= extents[mu];
  }
  return x;
}

// The number of the site with coordinates x in a box, where the first coordinate runs fastest.
template <class Point> int local_site(const Point& x, const Point& extents)
{
  int index = 0;
  for (int mu = int(extents.size()) - 1; mu >= 0; --mu) index = index * extents[mu] + x[mu];
  return index;
}

// How the lattice is divided among the nodes. Each node holds an equal box of sites, numbered from 0: first the even
// ones (even sum of the global coordinates), then as many odd ones, each half with the first coordinate running
// fastest.
class Layout
{
public:
  static void setLattSize(const multi1d<int>& extents);
  static void init(); // records this node's number and their count

  // Builds the layout for the extents that setLattSize was given, then the default subsets, shifts and random numbers.
  // May be called again with other extents: fields, sets and maps made before are then void, and the node grid stays as
  // it is.
  static void create();
  static int generation() { return created; } // how often create() has run
  static void initDefaults();
  static void destroy() {}
  static void setSMPFlag(bool) {}
  static void setNumProc(int) {}
  static multi1d<int> minimalLayoutMapping(); // the smallest extents of a node's box

  static const multi1d<int>& lattSize() { return extents; }
  static int vol() { return volume; }
  static int sitesOnNode() { return nodeVolume; }
  static const multi1d<int>& subgridLattSize() { return boxExtents; }
  static const multi1d<int>& logicalSize() { return gridExtents; }
  static const multi1d<int>& nodeCoord() { return gridCoord; }
  static int nodeNumber() { return node; }
  static int numNodes() { return nodes; }
  static bool primaryNode() { return node == 0; }

  static int getNodeNumberFrom(const multi1d<int>& gridCoord);
  static multi1d<int> getLogicalCoordFrom(int node);

  // The node that holds the site with global coordinates x.
  static int nodeNumber(const Coords& x);
  static int nodeNumber(const multi1d<int>& x) { return nodeNumber(toCoords(x)); }
  static multi1d<int> nodeCoord(const multi1d<int>& x);

  // The number that the site with global coordinates x has on the node that holds it.
  static int linearSiteIndex(const Coords& x);
  static int linearSiteIndex(const multi1d<int>& x) { return linearSiteIndex(toCoords(x)); }
  static int linearSiteIndex(int lexicographic);

  // The number of the site with global coordinates x on this node, or -1 if another node holds it. Fast enough for
  // loops over many sites.
  static int localIndex(const Coords& x)
  {
    const int r[] = {x[0] - corner[0], x[1] - corner[1], x[2] - corner[2], x[3] - corner[3]};
    const int* S = boxExtents.begin();
    for (int mu = 0; mu < Nd; ++mu)
      if (r[mu] < 0 || r[mu] >= S[mu]) return -1;
    const int parity = (x[0] + x[1] + x[2] + x[3]) % 2;
    return r[0] / 2 + S[0] / 2 * (r[1] + S[1] * (r[2] + S[2] * r[3])) + parity * (nodeVolume / 2);
  }

  // The global coordinates of the site with this number on the given node.
  static Coords site(int node, int index);
  static multi1d<int> siteCoords(int node, int index) { return toArray(site(node, index)); }

  // A field that holds the coordinate of each site in direction mu.
  static OLattice<PScalar<PScalar<RScalar<int>>>> latticeCoordinate(int mu);

  // Calls f(number, coordinates) for every site of this node in the order of their numbers. Faster than site() for
  // each.
  template <class F> static void forEachSite(F f)
  {
    if (nodeVolume == 0) return;
    Coords end;
    for (int mu = 0; mu < Nd; ++mu) end[mu] = corner[mu] + boxExtents[mu];
    int index = 0;
    for (int parity = 0; parity < 2; ++parity)
      for (int t = corner[3]; t < end[3]; ++t)
        for (int z = corner[2]; z < end[2]; ++z)
          for (int y = corner[1]; y < end[1]; ++y)
            for (int x = corner[0] + (parity + y + z + t) % 2; x < end[0]; x += 2) f(index++, Coords{x, y, z, t});
  }

private:
  static inline multi1d<int> extents, boxExtents, gridExtents, gridCoord;
  static inline Coords corner{}; // the lowest coordinates of this node's box
  static inline int volume = 0, nodeVolume = 0, node = 0, nodes = 0, created = 0;
};

// Returns what make() gives, and keeps it until the layout changes, for the next calls with the same lambda and key.
// For tables that depend on the layout alone.
template <class Make> const auto& oncePerLayout(int key, Make make)
{
  static std::map<int, decltype(make())> tables;
  static int generation = 0;
  if (generation != Layout::generation()) tables.clear();
  generation = Layout::generation();
  if (!tables.contains(key)) tables.emplace(key, make());
  return tables.at(key);
}
} // namespace Wren
