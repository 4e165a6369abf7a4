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

// This node's sites on some slices, such as time slices, for applying a stencil many times. That moves the values in
// memory: cell() tells where a site's value is.
class Slab
{
  struct Border // what is exchanged with another node for one hop
  {
    MapFace::Route route;
    std::vector<int> sent;
    int firstPlace; // the first received site, as neighbors() counts
    int hop;
  };

public:
  // Takes all sites of this node on some slices, and the stencil's hops: none may leave its slice, and each needs its
  // reverse. Neighbour nodes have to choose the same slices.
  Slab(std::vector<int> sites, const std::vector<Hop>& hops);

  int size() const { return static_cast<int>(sites.size()); }
  int innerSize() const { return inner; }     // the first sites, whose neighbours are all on this node
  int sizeWithHalo() const { return places; } // with copies of neighbours on other nodes, which come last
  int nodeSite(int i) const { return sites[i]; }
  const int* neighbors(int i) const { return &neighbor[long(i) * hopCount]; } // by hop

  int cellCount() const { return cells; }
  int cell(int i, int step) const { return step % 2 ? moved[i] : i; } // where site i's value is before the step

  struct Visit
  {
    int site, from, to; // from one cell to another
    int source[2 * Nd]; // by hop: the neighbour's cell, or ~k for slot k of the halo
  };
  // Returns the order in which to update the sites, inner ones first: another would overwrite values still needed.
  // `step` is how often the stencil was applied before. A spare last entry lets a loop read one ahead.
  const Visit* visits(int step) const { return order[step % 2].get(); }

  // Copies values of type T from the neighbour sites on other nodes: start() sends them, and from finish() until the
  // next start() they can be read. The neighbour nodes have to make the same calls.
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

    // Returns the value at the neighbour that a hop leads to, be it on this node or on another.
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
  void planMoves(); // most cells are reused if the last hop leads furthest back in the list of sites
  void planVisits(int step);

  std::vector<int> sites, neighbor, moved;
  std::vector<Border> borders;
  PoolArray<Visit> order[2];
  int hopCount, inner, places, cells;
};
} // namespace Kestrel
