// Five-dimensional operators as the conjugate gradient applies them: on fields whose slices lie side by side in the
// lanes of vector registers. A site's slices fill one or more groups of lanes.
#pragma once

#include "slice_matrix.h"
#include "wilson_hop.h"

#include <optional>

namespace Kestrel {
// Multiplies fermions by a SliceMatrix, where the slices of a site lie side by side in vector registers. It leaves out
// blocks of zeros and keeps the others by diagonals, so that numbers seldom have to move within a register.
class LaneSliceMatrix
{
public:
  explicit LaneSliceMatrix(const SliceMatrix& X);

  // Returns X psi at one site, where X is this matrix, for group g of the slices: as many as fill a vector register.
  // psi points to all groups of the site.
  inline LaneSpinor times(const LaneSpinor* psi, int g) const;

private:
  struct Block
  {
    Lanes diagonals[complexLaneCount]; // r: the entries r rows below the diagonal, cyclically, in their columns' lanes
    int source;                        // the group of the columns
  };
  std::vector<std::vector<Block>> blocks; // by the group of the rows, then chirality
};

// Applies a five-dimensional operator A + L D R, or its Schur complement A + L D K D R on the odd sites. D is the
// Wilson hopping term; A, L, K and R are matrices in the slices, which lie side by side in vector registers.
//
// The Schur complement reads three spinors of 192 bytes and writes two, for each odd site and slice. It reads more if
// chi is updated, or if R does not commute with D.
class SliceLanes
{
public:
  static SliceLanes whole(const SliceBlocks& M, PlusMinus isign);
  static SliceLanes schurComplement(const SliceBlocks& M, PlusMinus isign);

  void apply(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi) const;
  // Completes the last iteration of a conjugate gradient, psi += a p and p = r + b p, and then applies the operator to
  // the new search direction p.
  void apply(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneDirection<LatticeFermion>& direction) const;

private:
  SliceLanes(const SliceMatrix& A, PlusMinus isign) : isign(isign), A(A) {}

  template <class Prepare>
  void mixAndHop(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi, Prepare prepare) const;
  void hop(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi, const LaneFermion& Rpsi) const;
  void finish(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi, const LaneFermion& source,
              int cb) const;

  PlusMinus isign;
  LaneSliceMatrix A;
  std::optional<LaneSliceMatrix> L, K, R; // an L or R that is not there is 1
};
} // namespace Kestrel
