// Wilson loops with two straight sides along one direction, the axis, and any path across it: the kernel of all loops.
#pragma once

#include "util/gauge/lattice_lines.h"

#include <span>

namespace Kestrel {
struct LinkStep
{
  int isign, mu;
};

// A table of Wilson loops with two straight sides along an axis: sums of their real traces, with a row for each path
// across the axis and a column for each length of the straight sides, from 1 on.
class LoopTable
{
public:
  LoopTable(int rows, int lengths) : lengths(lengths), sums(std::size_t(rows) * lengths) {}
  std::span<double> operator[](int row) { return {sums.data() + std::size_t(row) * lengths, std::size_t(lengths)}; }

  void sumOverNodes();
  multi1d<Real> mean(int row, double loopsPerSite); // of Re tr / 3

private:
  int lengths;
  std::vector<double> sums;
};

// Sums up Wilson loops that have two straight sides along an axis. Works in the axial gauge, where these sides are 1
// unless they pass the lattice's edge. Collective.
class AxialLoops
{
public:
  AxialLoops(GaugeField u, int axis);

  // Returns for every site x the link that a step from x goes over: u_mu(x) forward, u_mu(x - mu)^dag backward.
  LatticeColorMatrix link(LinkStep step) const;
  // Puts a step in front of a path. `path` holds the product of the links on the path from every site; returns these
  // products for the longer path.
  LatticeColorMatrix prepend(LinkStep step, const LatticeColorMatrix& path) const;

  // The Polyakov loop through every site along the axis, as a colour matrix.
  const LatticeColorMatrix& polyakov() const { return u[axis]; }

  // Adds the real traces of this node's Wilson loops, times weight, to sums: sums[t] is for straight sides of t + 1
  // links, at most the lattice's extent. A path joins the sides at either end. S(x) is the product of its links when it
  // starts at x, and A(x) is polyakov() where it arrives.
  void add(std::span<double> sums, const LatticeColorMatrix& S, const LatticeColorMatrix& A, double weight = 1);

  // Adds the rectangular Wilson loops with sides along mu and along this object's axis to the table. Row r, from 0 to
  // lengthr - 1, gets those with r + 1 links along mu.
  void addPlanar(LoopTable& table, int mu, int lengthr);

private:
  using Slices = std::vector<ColorMatrixOf<double>>; // slice after slice, one matrix a line
  void correlate(std::span<double> sums, const Slices& later, int distance, double weight) const;

  GaugeField u;
  int axis;
  const LatticeLines& lines;
  Slices own, ahead; // a path's matrices on this node's piece of the lines, and on a later piece
};

// The field f one step further on: f(x + mu) for a step forward, f(x - mu) for a step backward.
inline LatticeColorMatrix beyond(LinkStep step, const LatticeColorMatrix& f) { return shift(f, step.isign, step.mu); }
} // namespace Kestrel
