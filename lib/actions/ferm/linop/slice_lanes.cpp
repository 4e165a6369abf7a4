#include "slice_lanes.h"

namespace Kestrel {
namespace {
constexpr int half = LaneSpinor::size / 2; // the elements of one chirality

// The complex number at z in every lane.
template <int... k> WREN_INLINE Lanes everywhere(const double* z, std::integer_sequence<int, k...>)
{
  Doubles<2> one;
  std::memcpy(&one, z, sizeof one);
  return __builtin_shufflevector(one, one, (k % 2)...);
}
} // namespace

LaneSliceMatrix::LaneSliceMatrix(const SliceMatrix& X)
{
  constexpr int width = complexLaneCount;
  for (int g = 0; g < laneGroups(X.size()); ++g)
    for (const auto c : SliceMatrix::chiralities) {
      terms.emplace_back();
      for (int s = 0; s < X.size(); ++s) {
        Term term{.entries = {}, .place = s / width * LaneSpinor::size * laneCount + 2 * (s % width)};
        bool isZero = true;
        for (int k = 0; k < laneCount && g * width + k / 2 < X.size(); ++k) {
          term.entries[k] = X(c, g * width + k / 2, s);
          isZero &= term.entries[k] == 0;
        }
        if (!isZero) terms.back().push_back(term);
      }
    }
}

WREN_INLINE void LaneSliceMatrix::addTo(LaneSpinor& sum, int g, const LaneSpinor* psi) const
{
  unrolled<2>([&](auto c) WREN_INLINE_LAMBDA {
    const double* const first = reinterpret_cast<const double*>(&psi[0][c * half]);
    for (const Term& term : terms[2 * g + c])
      unrolled<half>([&](int k) WREN_INLINE_LAMBDA {
        sum[c * half + k].numbers +=
            term.entries * everywhere(first + term.place + k * laneCount, std::make_integer_sequence<int, laneCount>());
      });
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
