#include "slice_lanes.h"

namespace Kestrel {
namespace {
constexpr int half = LaneSpinor::size / 2; // the elements of one chirality
constexpr int width = complexLaneCount;
constexpr int placeBefore(int place) { return (place + laneCount - 2) % laneCount; }
// Each number moves to the next lane, and the last to the first.
WREN_INLINE ComplexLanes turned(const ComplexLanes& z) { return {shuffled<placeBefore>(z.numbers, z.numbers)}; }
} // namespace

LaneSliceMatrix::LaneSliceMatrix(const SliceMatrix& X)
{
  const int N5 = X.size(), groups = laneGroups(N5);
  for (int g = 0; g < groups; ++g)
    for (const auto c : SliceMatrix::chiralities) {
      std::vector<Block>& blockRow = blocks.emplace_back();
      for (int source = 0; source < groups; ++source) {
        Block block{.diagonals = {}, .source = source};
        bool isZero = true;
        for (int r = 0; r < width; ++r)
          for (int k = 0; k < laneCount; ++k) {
            const int row = g * width + (k / 2 + r) % width, column = source * width + k / 2;
            if (row < N5 && column < N5) block.diagonals[r][k] = X(c, row, column);
            isZero &= block.diagonals[r][k] == 0;
          }
        if (!isZero) blockRow.push_back(block);
      }
    }
}

WREN_INLINE LaneSpinor LaneSliceMatrix::times(const LaneSpinor* psi, int g) const
{
  LaneSpinor result;
  unrolled<2>([&](auto c) WREN_INLINE_LAMBDA {
    LaneHalfSpinor sums[width] = {}; // lane l of sums[r] collects for row l + r
    for (const Block& block : blocks[2 * g + c])
      unrolled<half>([&](int k) WREN_INLINE_LAMBDA {
        ComplexLanes x = psi[block.source][c * half + k];
        computeNow(x); // else each product loads it again
        unrolled<width>([&](int r) WREN_INLINE_LAMBDA { sums[r][k] = sums[r][k] + block.diagonals[r] * x; });
      });
    unrolled<half>([&](int k) WREN_INLINE_LAMBDA {
      ComplexLanes z = sums[width - 1][k];
      for (int r = width - 2; r >= 0; --r) z = turned(z) + sums[r][k];
      result[c * half + k] = z;
    });
  });
  return result;
}

SliceLanes SliceLanes::whole(const SliceBlocks& M, PlusMinus isign)
{
  SliceLanes result(M.A, isign);
  if (M.R.isBlindToChirality())
    result.L.emplace(M.L * M.R);
  else {
    result.L.emplace(M.L);
    result.R.emplace(M.R);
  }
  return result;
}

// A - L D R A^-1 L D R. What commutes with D joins the matrix between the two hops, which is dense anyway.
SliceLanes SliceLanes::schurComplement(const SliceBlocks& M, PlusMinus isign)
{
  SliceLanes result(M.A, isign);
  SliceMatrix K = -1 * (M.R * inverse(M.A) * M.L);
  if (M.L.isBlindToChirality())
    K = M.L * K;
  else
    result.L.emplace(M.L);
  if (M.R.isBlindToChirality())
    K = K * M.R;
  else
    result.R.emplace(M.R);
  result.K.emplace(K);
  return result;
}

void SliceLanes::apply(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi) const
{
  R ? mixAndHop(chi, D, psi, [](int, int) {}) : hop(chi, D, psi, psi);
}

void SliceLanes::apply(LaneResult<LatticeFermion>& chi, const WilsonHop& D,
                       const LaneDirection<LatticeFermion>& direction) const
{
  if (R) return mixAndHop(chi, D, direction.p, [&](int site, int g) WREN_INLINE_LAMBDA { direction.advance(site, g); });
  direction.advance();
  hop(chi, D, direction.p, direction.p);
}

// prepare(site, g) may still write psi there.
template <class Prepare>
void SliceLanes::mixAndHop(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi,
                           Prepare prepare) const
{
  LaneFermion Rpsi(psi.subset(), psi.lanes());
  psi.forEach([&](int site, int g) WREN_INLINE_LAMBDA {
    prepare(site, g);
    if (g + 1 < psi.groups()) return;
    for (int h = 0; h <= g; ++h) Rpsi(site, h) = R->times(&psi(site, 0), h);
  });
  hop(chi, D, psi, Rpsi);
}

// A Schur complement reads at least three spinors of 192 bytes and writes two, for each odd site and slice.
void SliceLanes::hop(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi,
                     const LaneFermion& Rpsi) const
{
  if (!K) {
    for (int cb = 0; cb < 2; ++cb) finish(chi, D, psi, Rpsi, cb);
    return;
  }
  LaneFermion even(rb[0], psi.lanes());
  const auto keep = [&](int site, int g, const LaneSpinor* Dpsi)
                        WREN_INLINE_LAMBDA { even(site, g) = K->times(Dpsi, g); };
  D.onSites(Rpsi, isign, 0, keep, even);
  finish(chi, D, psi, even, 1);
}

// Puts A psi + L D source on checkerboard cb.
void SliceLanes::finish(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi,
                        const LaneFermion& source, int cb) const
{
  const auto put = [&](int site, int g, const LaneSpinor* hopped) WREN_INLINE_LAMBDA {
    LaneSpinor sum;
    if (L)
      sum = L->times(hopped, g);
    else
      sum = hopped[g];
    chi.put(site, g, sum + A.times(&psi(site, 0), g));
  };
  D.onSites(source, isign, cb, put, psi, chi.field());
}
} // namespace Kestrel
