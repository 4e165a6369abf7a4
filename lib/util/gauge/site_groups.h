// Colour matrices with a site in each lane, for work that goes over the lattice many times. The lanes hold equal parts
// of the node's box, so the neighbours of a group of sites are a group too, except at the edges of the parts.
#pragma once

#include "util/gauge/su3_site.h"
#include "wren_lanefield.h"

#include <memory>
#include <vector>

namespace Kestrel {
using LaneMatrix = ColorMatrixOf<Lanes>;

// Groups are numbered from 0, first those of even sites. Lanes that are left over hold unit matrices.
class SiteGroups
{
public:
  // The maps lead to the neighbours, one for each hop.
  explicit SiteGroups(std::vector<const Map*> maps);

  int size() const { return static_cast<int>(sites.size()); }
  int first(int cb) const { return cb * size() / 2; }
  int end(int cb) const { return first(cb + 1); }
  int hops() const { return static_cast<int>(maps.size()); }

  LaneMatrix load(const LatticeColorMatrix& f, int group) const;
  void store(const LaneMatrix& value, LatticeColorMatrix& f, int group) const;
  double sum(const Lanes& x, int group) const; // without the lanes that are left over

  // The neighbours of the groups of one checkerboard, in a field by group that keeps them as they are. Collective.
  class Neighbors
  {
  public:
    Neighbors(const SiteGroups& groups, const LaneMatrix* field, int cb);

    // Where they are a group, or null.
    WREN_INLINE const LaneMatrix* whole(int group, int hop) const
    {
      const long source = groups.source(group, hop);
      return source >= 0 ? field + source : nullptr;
    }
    // Good until the next call for this hop.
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
  std::vector<ByLane> sites;     // by group; -1 where a lane is left over
  std::vector<int> places;       // by site: group * laneCount + lane
  std::vector<int> sources;      // by group and hop: a group, or ~k for scattered[k]
  std::vector<ByLane> scattered; // places, or ~k for slot k of the face
};
} // namespace Kestrel
