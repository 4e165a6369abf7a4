// Colour matrices of several sites at once, for work that goes over the lattice many times. Such a group has one site
// in each lane of the vector registers. Each lane has its own part of the node's box, and the parts are equal: so the
// neighbours of a group's sites form a group too, except at the edges of the parts.
#pragma once

#include "util/gauge/su3_site.h"
#include "wren_lanefield.h"

#include <memory>
#include <vector>

namespace Kestrel {
using LaneMatrix = ColorMatrixOf<Lanes>;

// Divides this node's sites into groups whose sites are worked on at once, each in its own lane of the vector
// registers. The groups of even sites come first.
class SiteGroups
{
public:
  // Groups this node's sites, to work on several at once. Each map leads from a site to one neighbour, such as the
  // next site along mu.
  explicit SiteGroups(std::vector<const Map*> maps);

  int size() const { return static_cast<int>(sites.size()); }
  int first(int cb) const { return cb * size() / 2; }
  int end(int cb) const { return first(cb + 1); }
  int hops() const { return static_cast<int>(maps.size()); }

  LaneMatrix load(const LatticeColorMatrix& f, int group) const;
  void store(const LaneMatrix& value, LatticeColorMatrix& f, int group) const;
  double sum(const Lanes& x, int group) const; // over the lanes that hold a site

  // Looks up a field of matrices at the neighbours of the even or of the odd sites. The field is not copied, so its
  // values there must not change. Making this object is collective.
  class Neighbors
  {
  public:
    Neighbors(const SiteGroups& groups, const LaneMatrix* field, int cb);

    // Returns the matrices at the neighbours of a group of sites, one site for each vector lane. Returns null if they
    // do not lie side by side in memory. `hop` is the index of the map that leads to the neighbours.
    WREN_INLINE const LaneMatrix* whole(int group, int hop) const
    {
      const long source = groups.source(group, hop);
      return source >= 0 ? field + source : nullptr;
    }
    // Returns the matrices at the neighbours of a group of sites, one site for each vector lane. `hop` is the index of
    // the map that leads to the neighbours. The reference is good until the next call with that hop.
    WREN_INLINE const LaneMatrix& at(int group, int hop)
    {
      const LaneMatrix* const value = whole(group, hop);
      return value ? *value : gather(group, hop);
    }

  private:
    const LaneMatrix& gather(int group, int hop);

    const SiteGroups& groups;
    const LaneMatrix* field;
    std::shared_ptr<MapFace> faces[2 * Nd];
    LaneMatrix gathered[2 * Nd];
  };

private:
  using ByLane = std::array<int, laneCount>;
  void formGroups();
  void findNeighbors(int group, const Map& map);
  int source(int group, int hop) const { return sources[long(group) * hops() + hop]; }

  std::vector<const Map*> maps;
  std::vector<ByLane> sites;     // by group; -1 for a lane without a site
  std::vector<int> places;       // by site: group * laneCount + lane
  std::vector<int> sources;      // by group and hop: a group, or ~k for scattered[k]
  std::vector<ByLane> scattered; // places, or ~k for the k-th value from another node
};
} // namespace Kestrel
