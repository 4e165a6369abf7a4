// Five-dimensional operators as the conjugate gradient applies them: on fields with the slices in the lanes.
#pragma once

#include "slice_matrix.h"
#include "wilson_hop.h"

#include <optional>

namespace Kestrel {
// A SliceMatrix for the groups of lanes of one site, as blocks between two groups; blocks of zeros cost nothing. Each
// diagonal has a sum of its own, so that psi is read once and as it lies, and lanes move only at the end.
class LaneSliceMatrix
{
public:
  explicit LaneSliceMatrix(const SliceMatrix& X);

  // Group g of X psi, where psi is the first group of a site.
  inline LaneSpinor times(const LaneSpinor* psi, int g) const;

private:
  struct Block
  {
    Lanes diagonals[complexLaneCount]; // r: the entries r rows below the diagonal, cyclically, in their columns' lanes
    int source;                        // the group of the columns
  };
  std::vector<std::vector<Block>> blocks; // by the group of the rows, then chirality
};

// chi = A psi + L D (K D) R psi, where the bracket stands only in a Schur complement.
//
// A site and slice of a Schur complement move 192 bytes six times, or eight if chi is updated: psi twice, and the even
// field and chi, read and written. An R that cannot be taken through D makes it three times more.
class SliceLanes
{
public:
  static SliceLanes whole(const SliceBlocks& M, PlusMinus isign);
  static SliceLanes schurComplement(const SliceBlocks& M, PlusMinus isign);

  void apply(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi) const;
  // On the direction of the conjugate gradient, whose step is taken in the same pass as R.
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
