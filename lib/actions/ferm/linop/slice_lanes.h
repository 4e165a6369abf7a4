// Five-dimensional operators as the conjugate gradient applies them: on fields whose slices lie side by side in the
// lanes of vector registers. A site's slices fill one or more groups of lanes.
#pragma once

#include "slice_matrix.h"
#include "wilson_hop.h"

#include <optional>

namespace Kestrel {
// A matrix that mixes the slices of a site, when these lie side by side in vector registers. It is cut into blocks of a
// register's width; blocks of zeros cost nothing. Each diagonal of a block has a sum of its own, so that psi is read
// once and as it lies, and numbers move between lanes only at the end.
class LaneSliceMatrix
{
public:
  explicit LaneSliceMatrix(const SliceMatrix& X);

  // Returns group g of X psi at a site, where X is this matrix and a group is as many slices as a vector register
  // holds. psi points to the first group of the site.
  inline LaneSpinor times(const LaneSpinor* psi, int g) const;

private:
  struct Block
  {
    Lanes diagonals[complexLaneCount]; // r: the entries r rows below the diagonal, cyclically, in their columns' lanes
    int source;                        // the group of the columns
  };
  std::vector<std::vector<Block>> blocks; // by the group of the rows, then chirality
};

// A five-dimensional operator A + L D R, or its Schur complement A + L D K D R on the odd sites, for fields whose
// slices lie side by side in vector registers. D is the Wilson hopping term; A, L, K and R mix the slices of a site.
//
// A Schur complement reads or writes 192 bytes a site and slice six times, or eight if chi is updated; an R that does
// not commute with D adds another three.
class SliceLanes
{
public:
  static SliceLanes whole(const SliceBlocks& M, PlusMinus isign);
  static SliceLanes schurComplement(const SliceBlocks& M, PlusMinus isign);

  void apply(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi) const;
  // Takes the pending step of a conjugate gradient, in the same pass as R, and applies the operator to its direction p.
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
