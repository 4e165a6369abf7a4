// The kernel of stochastic operators: colour products of many pairs of fields, summed over slices with the phases of
// all momenta. It goes through the lattice in blocks that keep every dilution in the cache, with sites in the lanes.
#pragma once

#include "util/ft/sftmom.h"
#include "wren_lanes_sites.h"

#include <functional>

namespace Kestrel {
// A block of this node's sites on one slice, small enough that every dilution of the quark fields stays in the cache.
class SiteBlock
{
public:
  using Colors = std::vector<PColorVector<RComplex<Lanes>, Nc>>;
  using Quark = std::vector<SpinVectorOf<Lanes>>;

  // Calls f for blocks that cover all sites of this node. Each block holds the phases of its sites, so that it can sum
  // for all momenta. The run ends if `phases` has a momentum offset or averaged momenta.
  static void forEach(const SftMom& phases, const std::function<void(const SiteBlock&)>& f);

  int slice() const { return t; }

  // The field's values on the sites of the block: none if all of them are zero, as with most diluted noise.
  Quark take(const LatticeFermion& field) const;
  std::vector<Quark> take(const std::vector<LatticeFermion>& fields) const;

  // Sums left[c] q[s][c] over the colours c and the sites of the block, with the phase of each momentum. The sum for
  // spin s and momentum p is added to sums[(s * momenta + p) * stride].
  void addProducts(RComplex<double>* sums, int stride, const Colors& left, const Quark& q) const;

private:
  static constexpr int maxGroups = 256 / laneCount;

  SiteBlock(const SftMom& phases, int t, std::vector<LaneSites> groups);

  int t, momenta;
  std::vector<LaneSites> groups;
  std::vector<RComplex<Lanes>> phase; // [p][group] for the first half of the momenta; 0 in lanes without a site
};

// Replaces the sums of each node by the sums over all nodes.
void sumOverNodes(std::vector<RComplex<double>>& sums);
} // namespace Kestrel
