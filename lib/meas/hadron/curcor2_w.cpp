/*
 * Contracts two quark propagators at every site into real meson correlators and sums them slice by
 * slice. Point-split currents need the quark from the next site, multiplied by the gauge link, so
 * the neighbours in all directions are made ready before the single pass over the sites. Each
 * current and direction has its own row in SliceSums. Rows are filled with add(), summed over the
 * nodes once, and only then written.
 */
#include "meas/hadron/curcor2_w.h"

#include "meas/hadron/propagator_lanes.h"
#include "util/gauge/neighbors.h"

#include <vector>

namespace Kestrel {
namespace {
const GammaMatrix& gamma(int n) { return gammaMatrices[n]; }
constexpr int g5 = 15;

// Re tr[ (gamma_5 A gamma_5)^+ left B right ]
Lanes trace5(const LanePropagator& A, const GammaMatrix& left, const LanePropagator& B, const GammaMatrix& right)
{
  const GammaMatrix l = gamma(g5) * left, r = right * gamma(g5);
  // Terms are sorted by their factor i^power, and the signs enter only in the return line. The
  // real part of i conj(x) y is x.imag y.real - x.real y.imag, so bins 0 and 1 add, while 2 and 3,
  // which hold the same expressions, subtract.
  Lanes sums[4]{}; // by the power of i
  for (int s = 0; s < Ns; ++s)
    for (int t = 0; t < Ns; ++t) {
      // A gamma matrix has one entry in each row, so the product with l and r only permutes: row s
      // takes row l.column[s] of B, and column t of B meets column r.column[t] of A.
      const auto& a = A.elem(s, r.column[t]);
      const auto& b = B.elem(l.column[s], t);
      const int power = (l.power[s] + r.power[t]) % 4;
      Lanes sum = sums[power];
      for (int ij = 0; ij < Nc * Nc; ++ij) {
        const LaneComplex &x = a.elem(ij / Nc, ij % Nc), &y = b.elem(ij / Nc, ij % Nc);
        if (power % 2)
          sum += x.imag() * y.real() - x.real() * y.imag();
        else
          sum += x.real() * y.real() + x.imag() * y.imag();
      }
      sums[power] = sum;
    }
  return sums[0] + sums[1] - sums[2] - sums[3];
}

// The sums of real site functions over time slices, one row a function.
class SliceSums
{
public:
  SliceSums(int rows, const SftMom& phases)
      : slice(phases.sliceSet().latticeColoring().begin()), Lt(phases.numSlices()), sums(rows * Lt)
  {
  }
  void add(int row, const LaneSites& lanes, const Lanes& values)
  {
    // Added one by one, as the sites of a group may lie on different slices; lanes from
    // lanes.count on are ignored.
    for (int l = 0; l < lanes.count; ++l) sums[row * Lt + slice[lanes.site[l]]] += values[l];
  }
  void sumOverNodes() { Wren::Internal::globalSumArray(sums.data(), static_cast<int>(sums.size())); }

  // Rows from `first` on, from slice t0 on, as an array of "elem".
  void write(XMLWriter& xml, const std::string& group, const std::string& name, int first, int rows, int t0) const
  {
    push(xml, group);
    for (int row = 0; row < rows; ++row) {
      multi1d<double> corr(Lt);
      // Adding Lt keeps the remainder from going negative where t < t0: with Lt = 8 and t0 = 6,
      // slice 1 lands at (1 - 6 + 8) % 8 = 3.
      for (int t = 0; t < Lt; ++t) corr[(t - t0 + Lt) % Lt] = sums[(first + row) * Lt + t];
      push(xml, "elem");
      Kestrel::write(xml, "current_value", row);
      Kestrel::write(xml, name, corr);
      pop(xml);
    }
    pop(xml);
  }

private:
  const int* slice; // of every site
  // Must stay declared before sums, whose length the constructor computes from it.
  int Lt;
  std::vector<double> sums;
};
} // namespace

void curcor2(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const SftMom& phases, int t0, int no_vec_cur, XMLWriter& xml,
             const std::string& xml_group)
{
  if (no_vec_cur < 2 || no_vec_cur > 4) Wren_error_exit("no_vec_cur must be 2 or 3 or 4");
  // The shift binds before the ^: for jd = 3, g5gt = 15 ^ 8 = 7, which is gamma_5 gamma_4 up to a
  // sign.
  const int jd = phases.decayDir(), g5gt = g5 ^ 1 << jd;
  // The first axial row, after three rows for each vector current: with no_vec_cur = 4, rows 0 to
  // 11 are vector, 12 and 13 axial.
  const int axial = 3 * no_vec_cur;

  // The quarks one step on in every direction.
  using Next = decltype(Neighbors(quark_prop_1, FORWARD, 0));
  std::vector<Next> S1_next, S2_next;
  for (int mu = 0; mu < Nd; ++mu) {
    S1_next.emplace_back(quark_prop_1, FORWARD, mu);
    S2_next.emplace_back(quark_prop_2, FORWARD, mu);
  }
  // Waits only after both quarks have been started in all directions; the site loop below reads
  // them through at().
  for (int mu = 0; mu < Nd; ++mu) S1_next[mu].wait(), S2_next[mu].wait();

  SliceSums sums(axial + 2, phases);
  forEachSiteInLanes(all, [&](const LaneSites& lanes) { // reads 5184 bytes a site where neighbours stay in the cache
    LanePropagator S1, S2, US1, US2;
    load(S1, quark_prop_1, lanes);
    load(S2, quark_prop_2, lanes);

    for (int mu = 0, k = 0; mu < Nd; ++mu) {
      // U_mu(x) S(x + mu); either quark may be the one that steps.
      const ColorMatrixOf<Lanes> U = load(u[mu], lanes);
      const auto step = [&](LanePropagator& US, const Next& S_next) {
        load(US, [&](int l) -> decltype(auto) { return S_next.at(lanes.site[l]); });
        US = U * US;
      };
      step(US1, S1_next[mu]);
      step(US2, S2_next[mu]);
      const auto split = [&](const GammaMatrix& left, const GammaMatrix& right) {
        return trace5(S2, left, US1, right) + trace5(S1, left, US2, right);
      };

      // The decay direction feeds only the axial row and skips ++k, so k counts the other three
      // directions without a gap.
      if (mu == jd) {
        sums.add(axial, lanes, -0.5 * split(gamma(g5gt), gamma(g5)));
        continue;
      }
      const GammaMatrix& g = gamma(1 << mu);
      const Lanes gammaTerms = split(g, g);
      sums.add(k, lanes, 0.5 * gammaTerms);
      // Conserved current: the point-split terms are reused, and only those with the unit matrix,
      // Gamma(0), are new.
      sums.add(k + 3, lanes, 0.5 * (gammaTerms - split(gamma(0), g)));
      if (no_vec_cur >= 3) sums.add(k + 6, lanes, -trace5(S2, gamma(1 << mu ^ 1 << jd), S1, g));
      if (no_vec_cur >= 4) sums.add(k + 9, lanes, trace5(S2, g, S1, g));
      ++k;
    }
    sums.add(axial + 1, lanes, -trace5(S2, gamma(g5gt), S1, gamma(g5)));
  });
  sums.sumOverNodes();

  push(xml, xml_group);
  write(xml, "num_vec_cur", no_vec_cur);
  sums.write(xml, "Vector_currents", "vector_current", 0, axial, t0);
  sums.write(xml, "Axial_currents", "axial_current", axial, 2, t0);
  pop(xml);
}
} // namespace Kestrel
