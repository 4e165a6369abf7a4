// Some slices of this node's box as a small lattice of their own, for stencils that never leave a slice.
#pragma once

#include "kestrel.h"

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
  // The nodes that the hops reach make slabs of the same slices.
  Slab(std::vector<int> sites, const std::vector<Hop>& hops);

  int size() const { return static_cast<int>(sites.size()); }
  int innerSize() const { return inner; }
  int sizeWithHalo() const { return places; }
  int nodeSite(int i) const { return sites[i]; }
  const int* neighbors(int i) const { return &neighbor[long(i) * hopCount]; } // by hop

  // The halo of arrays of T, from the neighbour nodes, which do the same. It is read where it arrives, between finish()
  // and the next start().
  template <class T> class Halo
  {
  public:
    explicit Halo(const Slab& slab) : borders(slab.borders), sites(slab.size())
    {
      for (const Border& border : borders) {
        faces.push_back(std::make_unique<MapFace>(border.route, sizeof(T)));
        arrivals[border.hop] = {static_cast<const T*>(faces.back()->receive()), border.firstPlace};
      }
    }
    void start(const T* field)
    {
      for (std::size_t k = 0; k < faces.size(); ++k) {
        T* slot = static_cast<T*>(faces[k]->send());
        for (const int i : borders[k].sent) *slot++ = field[i];
        faces[k]->start();
      }
    }
    void finish()
    {
      for (const auto& face : faces) face->wait();
    }

    // The value at a place that this hop leads to.
    WREN_INLINE const T& at(const T* field, int place, int hop) const
    {
      return place < sites ? field[place] : arrivals[hop].values[place - arrivals[hop].firstPlace];
    }

  private:
    struct Arrival
    {
      const T* values;
      int firstPlace;
    };
    const std::vector<Border>& borders;
    const int sites;
    std::array<Arrival, 2 * Nd> arrivals{}; // by hop
    std::vector<std::unique_ptr<MapFace>> faces;
  };

private:
  std::vector<int> sites, neighbor;
  std::vector<Border> borders;
  int hopCount, inner, places;
};
} // namespace Kestrel
