// Five-dimensional operators as the conjugate gradient applies them: on fields whose slices lie side by side in the
// lanes of vector registers. A site's slices fill one or more groups of lanes.
#pragma once

#include "slice_matrix.h"
#include "wilson_hop.h"

#include <optional>

namespace Kestrel {
// Multiplies five-dimensional fermions by a matrix that mixes the slices. The slices of a site lie side by side in
// vector registers.
class LaneSliceMatrix
{
public:
  explicit LaneSliceMatrix(const SliceMatrix& X);

  // Returns group g of X psi, where X is this matrix and psi points to all slices of a site. A group is as many slices
  // as a vector register holds.
  inline LaneSpinor times(const LaneSpinor* psi, int g) const;

private:
  struct Block // not zero, and stored by diagonals: so numbers seldom have to move within a register
  {
    Lanes diagonals[complexLaneCount]; // r: the entries r rows below the diagonal, cyclically, in their columns' lanes
    int source;                        // the group of the columns
  };
  std::vector<std::vector<Block>> blocks; // by the group of the rows, then chirality
};

// Applies a five-dimensional operator, such as the domain-wall one, to fermions whose slices of the fifth dimension lie
// side by side in vector registers. For the even-odd solve, it is the Schur complement on the odd sites.
class SliceLanes
{
public:
  static SliceLanes whole(const SliceBlocks& M, PlusMinus isign);
  static SliceLanes schurComplement(const SliceBlocks& M, PlusMinus isign);

  void apply(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi) const;
  // Updates the solution and the search direction of a conjugate gradient, psi += a p and then p = r + b p, and applies
  // the operator to the new p.
  void apply(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneDirection<LatticeFermion>& direction) const;

private:
  SliceLanes(const SliceMatrix& A, PlusMinus isign) : isign(isign), A(A) {}

  template <class Prepare>
  void mixAndHop(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi, Prepare prepare) const;
  // Applies the operator to psi. Rpsi is R psi, or psi itself if the matrix R, which mixes slices, is not set.
  void hop(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi, const LaneFermion& Rpsi) const;
  void finish(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi, const LaneFermion& source,
              int cb) const;

  PlusMinus isign;
  LaneSliceMatrix A;
  std::optional<LaneSliceMatrix> L, K, R; // K stands between two hops; an L or R that is not there is 1
};
} // namespace Kestrel
