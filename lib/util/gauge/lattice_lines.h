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

  int count() const { return lines; }                                 // on this node
  int length() const { return Layout::subgridLattSize()[mu]; }        // of a piece
  int site(int line, int k) const { return sites[k * lines + line]; } // k from 0 to length() - 1

  // The pieces of a line, from coordinate 0 on, and which of them this node holds.
  int pieces() const { return Layout::logicalSize()[mu]; }
  int piece() const { return Layout::nodeCoord()[mu]; }

  // Slices of one matrix a line: to = what the node with the next piece has in from, around the lattice. Collective.
  void takeFromNext(ColorMatrixOf<double>* to, const ColorMatrixOf<double>* from, int slices = 1) const;

  // The product of the links along every line, in three factors: before this node's piece, on it, and after it.
  struct Products
  {
    PoolArray<ColorMatrixOf<double>> before, here, after; // by line
  };
  Products products(const LatticeColorMatrix& u) const;

private:
  explicit LatticeLines(int mu);

  int mu, lines;
  std::vector<int> sites;
};
} // namespace Kestrel
