#include "slice_lanes.h"

namespace Kestrel {
namespace {
constexpr int half = LaneSpinor::size / 2; // the elements of one chirality
constexpr int width = complexLaneCount;
constexpr int nextLane(int place) { return (place + 2) % laneCount; }
} // namespace

// After r turns, lane l of the sum collects row l + r of its group.
LaneSliceMatrix::LaneSliceMatrix(const SliceMatrix& X)
{
  const int N5 = X.size(), groups = laneGroups(N5);
  for (int g = 0; g < groups; ++g)
    for (const auto c : SliceMatrix::chiralities)
      for (int turns = 0; turns < width; ++turns) {
        std::vector<Term>& list = terms.emplace_back();
        for (int source = 0; source < groups; ++source) {
          Term term{.entries = {}, .source = source};
          bool isZero = true;
          for (int k = 0; k < laneCount; ++k) {
            const int row = g * width + (k / 2 + turns) % width, column = source * width + k / 2;
            if (row < N5 && column < N5) term.entries[k] = X(c, row, column);
            isZero &= term.entries[k] == 0;
          }
          if (!isZero) list.push_back(term);
        }
      }
}

WREN_INLINE void LaneSliceMatrix::addTo(LaneSpinor& sum, int g, const LaneSpinor* psi) const
{
  unrolled<2>([&](auto c) WREN_INLINE_LAMBDA {
    const auto forChirality = [&](const auto& f) WREN_INLINE_LAMBDA {
      unrolled<half>([&](int k) WREN_INLINE_LAMBDA { f(sum[c * half + k].numbers, c * half + k); });
    };
    for (const std::vector<Term>& list : std::span(&terms[(2 * g + c) * width], width)) {
      for (const Term& term : list)
        forChirality([&](Lanes& z, int k) WREN_INLINE_LAMBDA { z += term.entries * psi[term.source][k].numbers; });
      forChirality([](Lanes& z, int) WREN_INLINE_LAMBDA { z = shuffled<nextLane>(z, z); });
    }
  });
}

namespace {
// chi = X psi on all groups of a site.
WREN_INLINE void mix(LaneFermion& chi, int site, const LaneSliceMatrix& X, const LaneSpinor* psi)
{
  for (int g = 0; g < chi.groups(); ++g) {
    LaneSpinor sum{};
    X.addTo(sum, g, psi);
    chi(site, g) = sum;
  }
}
} // namespace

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
    if (g + 1 == psi.groups()) mix(Rpsi, site, *R, &psi(site, 0));
  });
  hop(chi, D, psi, Rpsi);
}

void SliceLanes::hop(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi,
                     const LaneFermion& Rpsi) const
{
  if (!K) {
    for (int cb = 0; cb < 2; ++cb) finish(chi, D, psi, Rpsi, cb);
    return;
  }
  LaneFermion even(rb[0], psi.lanes());
  const auto keep = [&](int site, std::span<LaneSpinor> Dpsi) WREN_INLINE_LAMBDA { mix(even, site, *K, Dpsi.data()); };
  D.onSites(Rpsi, isign, 0, keep, even);
  finish(chi, D, psi, even, 1);
}

// Puts A psi + L D source on checkerboard cb.
void SliceLanes::finish(LaneResult<LatticeFermion>& chi, const WilsonHop& D, const LaneFermion& psi,
                        const LaneFermion& source, int cb) const
{
  const auto put = [&](int site, std::span<LaneSpinor> hopped) WREN_INLINE_LAMBDA {
    for (int g = 0; g < psi.groups(); ++g) {
      LaneSpinor sum{};
      if (L)
        L->addTo(sum, g, hopped.data());
      else
        sum = hopped[g];
      A.addTo(sum, g, &psi(site, 0));
      chi.put(site, g, sum);
    }
  };
  D.onSites(source, isign, cb, put, psi, chi.field());
}
} // namespace Kestrel
