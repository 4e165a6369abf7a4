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

// A few whole slices of this node's lattice, with a numbering of their own: first the sites whose neighbours are all on
// this node, then the other sites, and last the halo, copies of neighbours on other nodes.
//
// To stay in the cache, a stencil writes new values over old ones that it no longer needs; cell() tells where they are.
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
  // Takes this node's sites of some whole slices, in the order of their visits, and the hops of a stencil within a
  // slice, each with its opposite. Cells are reused best if the last hop leads furthest back in that order. Neighbour
  // nodes have to make slabs of the same slices.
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
  // Returns one entry for each site, in the order in which a stencil visits them. A copy of the last entry follows, so
  // that a loop may read one ahead.
  const Visit* visits(int step) const { return order[step % 2].get(); }

  // Brings values of type T from the neighbour sites on other nodes, which have to make the same calls. They can be
  // read from finish() until the next start().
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
