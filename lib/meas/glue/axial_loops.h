// Wilson loops with two straight sides along one direction, the axis, and any path across it: the kernel of all loops.
#pragma once

#include "util/gauge/lattice_lines.h"

#include <span>

namespace Kestrel {
struct LinkStep
{
  int isign, mu;
};

// Sums of real traces of loops: a row for each shape across the axis, and in it the lengths along the axis from 1 on.
class LoopTable
{
public:
  LoopTable(int rows, int lengths) : lengths(lengths), sums(std::size_t(rows) * lengths) {}
  std::span<double> operator[](int row) { return {sums.data() + std::size_t(row) * lengths, std::size_t(lengths)}; }

  void sumOverNodes();
  multi1d<Real> mean(int row, double loopsPerSite); // 1 on the unit field

private:
  int lengths;
  std::vector<double> sums;
};

// Works in the axial gauge, where the sides along the axis are 1 unless they pass the lattice's edge. All is
// collective.
class AxialLoops
{
public:
  AxialLoops(GaugeField u, int axis);

  // The link of a step across the axis, and that link followed by a path from its end.
  LatticeColorMatrix link(LinkStep step) const;
  LatticeColorMatrix prepend(LinkStep step, const LatticeColorMatrix& path) const;

  // The side that passes the edge: the Polyakov loop of a site's line.
  const LatticeColorMatrix& polyakov() const { return u[axis]; }

  // sums[t] += weight times this node's sum of Re tr of the loops: the path S, t + 1 links along the axis, and back.
  // A is polyakov() at the end of S. No side is longer than the lattice.
  void add(std::span<double> sums, const LatticeColorMatrix& S, const LatticeColorMatrix& A, double weight = 1);

  // Row r of the table gets the loops of r + 1 links along mu, for as many rows as lengthr says.
  void addPlanar(LoopTable& table, int mu, int lengthr);

private:
  using Slices = std::vector<ColorMatrixOf<double>>; // slice after slice, one matrix a line
  void correlate(std::span<double> sums, const Slices& later, int distance, double weight) const;

  GaugeField u;
  int axis;
  const LatticeLines& lines;
  Slices own, ahead; // of a path: on this node's piece of the lines, and on one further along them
};

// f at the end of a step.
inline LatticeColorMatrix beyond(LinkStep step, const LatticeColorMatrix& f) { return shift(f, step.isign, step.mu); }
} // namespace Kestrel
