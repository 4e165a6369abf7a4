/*
 * Splits this node's part of each slice into blocks of sites and sums colour products over them
 * with the phases of all momenta. The function given to forEach gets one block at a time, loads
 * field values with take and hands them to addProducts, which adds to sums that the caller owns
 * and must have set to zero. These cover one node until sumOverNodes joins them, which every node
 * must call with an array of the same length.
 */
#include "meas/stochastic/site_block.h"

namespace Kestrel {
namespace {
WREN_INLINE double total(const Lanes& x)
{
  double sum = 0;
  for (int l = 0; l < laneCount; ++l) sum += x[l];
  return sum;
}
} // namespace

void SiteBlock::forEach(const SftMom& phases, const std::function<void(const SiteBlock&)>& f)
{
  // Momentum p must be the negative of the one at the same distance from the end, because
  // addProducts fills both from one phase. The list -1, 0, 1 passes, with 0 facing itself; 0, 1, 2
  // ends the run.
  for (int p = 0, opposite = phases.numMomenta() - 1; opposite >= 0; ++p, --opposite)
    if (!std::ranges::equal(phases.momentum(p), phases.momentum(opposite), {}, std::negate()))
      abortRun("Stochastic operators need momenta without an offset and without averages");
  for (int t = 0; t < phases.numSlices(); ++t) {
    std::vector<LaneSites> slice;
    if (phases.sliceSet()[t].numSiteTable() > 0)
      forEachSiteInLanes(phases.sliceSet()[t], [&](const LaneSites& sites) { slice.push_back(sites); });
    for (auto first = slice.begin(), last = first; first != slice.end(); first = last) {
      // The step stops at the end of the slice, so the last block may be shorter: with 8 lanes, 70
      // groups give blocks of 32, 32 and 6.
      last = std::ranges::next(first, maxGroups, slice.end());
      f(SiteBlock(phases, t, {first, last}));
    }
  }
}

SiteBlock::SiteBlock(const SftMom& phases, int t, std::vector<LaneSites> sites)
    : t(t), momenta(phases.numMomenta()), groups(std::move(sites))
{
  // Of 7 momenta, p = 0 to 3 are stored. The groups run inside each momentum, as addProducts
  // expects with p * n + g.
  for (int p = 0; 2 * p < momenta; ++p) {
    const LatticeComplex& wave = phases.phase(p);
    for (const LaneSites& group : groups) {
      // Lanes without a site keep the phase 0, so field values loaded there add nothing to the
      // sums.
      Lanes re{}, im{};
      for (int l = 0; l < group.count; ++l) {
        const RComplex<double>& z = wave.elem(group.site[l]).elem().elem();
        re[l] = z.real(), im[l] = z.imag();
      }
      phase.emplace_back(re, im);
    }
  }
}

SiteBlock::Quark SiteBlock::take(const LatticeFermion& field) const
{
  const auto vanishes = [&](const LaneSites& group) {
    return std::ranges::all_of(group.site, [&](int i) {
      const double* const x = numbersOf(field.elem(i));
      return std::all_of(x, x + numbers<SpinVectorOf<double>>, [](double number) { return number == 0; });
    });
  };
  // The result is then empty, not a list of zeros, so a caller must test for that before using an
  // index.
  if (std::ranges::all_of(groups, vanishes)) return {};
  Quark q(groups.size());
  for (std::size_t g = 0; g < groups.size(); ++g) load(q[g], field, groups[g]);
  return q;
}

std::vector<SiteBlock::Quark> SiteBlock::take(const std::vector<LatticeFermion>& fields) const
{
  std::vector<Quark> quarks;
  for (const LatticeFermion& field : fields) quarks.push_back(take(field));
  return quarks;
}

void SiteBlock::addProducts(RComplex<double>* sums, int stride, const Colors& left, const Quark& q) const
{
  // A q that is not empty has one element for each group of the block, so n also serves as the row
  // length of phase; left must have as many elements.
  const int n = static_cast<int>(q.size());
  if (n == 0) return;
  RComplex<Lanes> w[maxGroups][Ns];
  for (int g = 0; g < n; ++g)
    for (int s = 0; s < Ns; ++s) {
      // The sum over colours does not depend on the momentum, so it is formed once, ahead of that
      // loop.
      const auto term = [&](int c) WREN_INLINE_LAMBDA { return left[g].elem(c) * q[g].elem(s).elem(c); };
      w[g][s] = term(0) + term(1) + term(2);
    }

  // The list of momenta read backward is the list of their opposites: the sums with cosine and sine serve both.
  for (int p = 0, opposite = momenta - 1; p <= opposite; ++p, --opposite) {
    Lanes reCos[Ns]{}, imCos[Ns]{}, reSin[Ns]{}, imSin[Ns]{};
    for (int g = 0; g < n; ++g) {
      const Lanes cos = phase[p * n + g].real(), sin = phase[p * n + g].imag();
      unrolled<Ns>([&](int s) WREN_INLINE_LAMBDA {
        reCos[s] += w[g][s].real() * cos, imCos[s] += w[g][s].imag() * cos;
        reSin[s] += w[g][s].real() * sin, imSin[s] += w[g][s].imag() * sin;
      });
    }
    unrolled<Ns>([&](int s) WREN_INLINE_LAMBDA {
      const auto add = [&](int k, const Lanes& re, const Lanes& im) WREN_INLINE_LAMBDA {
        RComplex<double>& sum = sums[std::size_t(s * momenta + k) * stride];
        sum = sum + RComplex(total(re), total(im));
      };
      // This is w * (cos + i sin), and the opposite momentum has the sign of sin reversed. For w =
      // 2 + i, cos = 0.6 and sin = 0.8 the two sums get 0.4 + 2.2i and 2 - i.
      add(p, reCos[s] - imSin[s], imCos[s] + reSin[s]);
      // The middle momentum of an odd list is its own opposite and must not be added twice.
      if (opposite != p) add(opposite, reCos[s] + imSin[s], imCos[s] - reSin[s]);
    });
  }
}

void sumOverNodes(std::vector<RComplex<double>>& sums)
{
  // 2^29 complex numbers are 2^30 real ones, which fit in an int; twice as many would not.
  constexpr std::size_t most = 1 << 29; // a message counts its real numbers in an int
  for (std::size_t first = 0; first < sums.size(); first += most)
    Wren::Internal::globalSumArray(&sums[first].real(), 2 * static_cast<int>(std::min(most, sums.size() - first)));
}
} // namespace Kestrel
