// The lattice as straight lines along one direction, of which every node holds a piece.
#pragma once

#include "kestrel.h"
#include "wren_lanefield.h"

#include <vector>

namespace Kestrel {
class LatticeLines
{
public:
  static const LatticeLines& along(int mu);

  int count() const { return lines; }                                 // the lines that cross this node
  int length() const { return Layout::subgridLattSize()[mu]; }        // the sites of a line on this node
  int site(int line, int k) const { return sites[k * lines + line]; } // the index of the k-th site of a line here

  // The number of nodes that a line crosses. Each node holds one piece of the line.
  int pieces() const { return Layout::logicalSize()[mu]; }
  // Tells which piece of each lattice line along mu lies on this node: 0 is the first.
  int piece() const { return Layout::nodeCoord()[mu]; }

  // Fills `to` with the array `from` of the next node along mu. Each array holds slices * count() matrices. The last
  // node gets the first one's. Collective.
  void takeFromNext(ColorMatrixOf<double>* to, const ColorMatrixOf<double>* from, int slices = 1) const;

  // For every line of sites, the product of its links in three factors: before this node, on it, and after it.
  struct Products
  {
    PoolArray<ColorMatrixOf<double>> before, here, after; // one for each line
  };
  Products products(const LatticeColorMatrix& u) const;

private:
  explicit LatticeLines(int mu);

  int mu, lines;
  std::vector<int> sites;
};
} // namespace Kestrel
