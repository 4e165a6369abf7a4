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

// Sites are numbered from 0 in the slab: first the inner ones, then those with a neighbour on another node. Behind them
// come the places of these neighbours, the halo.
//
// A stencil takes its steps within one array, of cells: a site's new value goes where a neighbour's has just been read
// for the last time, so it is written to the cache. Odd steps go through the sites backwards and undo these moves.
class Slab
{
  struct Border // with the node that one hop leads to
  {
    MapFace::Route route;
    std::vector<int> sent;
    int firstPlace; // of as many received
    int hop;
  };

public:
  // sites: their numbers on the node, in the order of the work; no hop leads from them to another site of the node.
  // The nodes that the hops reach make slabs of the same slices. Hops come in opposite pairs, and the last one leads
  // furthest back in the order of the sites.
  Slab(std::vector<int> sites, const std::vector<Hop>& hops);

  int size() const { return static_cast<int>(sites.size()); }
  int innerSize() const { return inner; }
  int sizeWithHalo() const { return places; }
  int nodeSite(int i) const { return sites[i]; }
  const int* neighbors(int i) const { return &neighbor[long(i) * hopCount]; } // by hop

  int cellCount() const { return cells; }
  int cell(int i, int step) const { return step % 2 ? moved[i] : i; } // of a site's value before that step

  struct Visit
  {
    int site, from, to; // from one cell to another
    int source[2 * Nd]; // by hop: the neighbour's cell, or ~k for slot k of the halo
  };
  // The inner sites come first. The last visit stands twice, for reading ahead.
  const Visit* visits(int step) const { return order[step % 2].get(); }

  // The halo of cells of T, from the neighbour nodes, which do the same. It is read where it arrives, between finish()
  // and the next start().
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

    // The value that a hop leads to.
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
