// Some slices of this node's box as a small lattice of their own, for stencils that never leave a slice.
#pragma once

#include "kestrel.h"
#include "wren_lanefield.h"

#include <array>
#include <memory>
#include <vector>

namespace Kestrel {
struct Hop
{
  int sign, mu;
};

// Some slices of this node's lattice as a small lattice with its own numbering of sites: first the inner ones, then
// those with a neighbour on another node, then the halo, which is copies of these neighbours.
//
// A stencil steps in place, in an array of cells, one a site. To stay in the cache, it writes a site's new value over a
// neighbour's old one that no other site needs any more. Odd steps go through the sites backwards and undo these moves.
class Slab
{
  struct Border // what is exchanged with another node for one hop
  {
    MapFace::Route route;
    std::vector<int> sent;
    int firstPlace; // where the received sites begin in the halo
    int hop;
  };

public:
  // Makes a slab of whole slices. Their sites are given by the node's numbers, in the order in which a stencil visits
  // them. Hops stay within a slice and come in opposite pairs, of which the last leads furthest back in that order.
  // Nodes that are neighbours by a hop make slabs of the same slices.
  Slab(std::vector<int> sites, const std::vector<Hop>& hops);

  int size() const { return static_cast<int>(sites.size()); }
  int innerSize() const { return inner; }
  int sizeWithHalo() const { return places; }
  int nodeSite(int i) const { return sites[i]; }
  const int* neighbors(int i) const { return &neighbor[long(i) * hopCount]; } // by hop

  int cellCount() const { return cells; }
  int cell(int i, int step) const { return step % 2 ? moved[i] : i; } // where site i's value is before the step

  struct Visit
  {
    int site, from, to; // from one cell to another
    int source[2 * Nd]; // by hop: the neighbour's cell, or ~k for slot k of the halo
  };
  // The order in which a step goes through the sites, inner ones first. The last entry stands twice, for reading ahead.
  const Visit* visits(int step) const { return order[step % 2].get(); }

  // Exchanges the values of type T at the slab's edges with the neighbour nodes, which make the same calls. What has
  // arrived can be read from finish() until the next start().
  template <class T> class Halo
  {
  public:
    explicit Halo(const Slab& slab) : slab(slab)
    {
      for (const Border& border : slab.borders) {
        faces.push_back(std::make_unique<MapFace>(border.route, sizeof(T)));
        arrivals[border.hop] = static_cast<const T*>(faces.back()->receive());
      }
    }
    void start(const T* cells, int step)
    {
      for (std::size_t k = 0; k < faces.size(); ++k) {
        T* slot = static_cast<T*>(faces[k]->send());
        for (const int i : slab.borders[k].sent) *slot++ = cells[slab.cell(i, step)];
        faces[k]->start();
      }
    }
    void finish()
    {
      for (const auto& face : faces) face->wait();
    }

    // The value at the neighbour that a hop leads to, on this node or in the halo.
    WREN_INLINE const T& at(const T* cells, const Visit& visit, int hop) const
    {
      const long source = visit.source[hop];
      return source >= 0 ? cells[source] : arrivals[hop][~source];
    }

  private:
    const Slab& slab;
    std::array<const T*, 2 * Nd> arrivals{}; // by hop
    std::vector<std::unique_ptr<MapFace>> faces;
  };

private:
  void planMoves();
  void planVisits(int step);

  std::vector<int> sites, neighbor, moved;
  std::vector<Border> borders;
  PoolArray<Visit> order[2];
  int hopCount, inner, places, cells;
};
} // namespace Kestrel
