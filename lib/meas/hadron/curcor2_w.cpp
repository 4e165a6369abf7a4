#include "meas/hadron/curcor2_w.h"

#include "util/gauge/neighbors.h"

namespace Kestrel {
namespace {
using Quark = PropagatorOf<double>;

double dot(const Quark& a, const Quark& b) { return localInnerProductReal(a, b).elem().elem().elem(); }
const GammaMatrix& gamma(int n) { return gammaMatrices[n]; }

// The sums of real site functions over time slices, one row a function.
class SliceSums
{
public:
  SliceSums(int rows, const SftMom& phases)
      : slice(phases.sliceSet().latticeColoring().begin()), Lt(phases.numSlices()), sums(rows * Lt)
  {
  }
  void add(int row, int site, double value) { sums[row * Lt + slice[site]] += value; }
  void sumOverNodes() { Wren::Internal::globalSumArray(sums.data(), static_cast<int>(sums.size())); }

  // Rows from `first` on, from slice t0 on, as an array of "elem".
  void write(XMLWriter& xml, const std::string& group, const std::string& name, int first, int rows, int t0) const
  {
    push(xml, group);
    for (int row = 0; row < rows; ++row) {
      multi1d<double> corr(Lt);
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
  int Lt;
  std::vector<double> sums;
};
} // namespace

void curcor2(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const SftMom& phases, int t0, int no_vec_cur, XMLWriter& xml,
             const std::string& xml_group)
{
  if (no_vec_cur < 2 || no_vec_cur > 4) Wren_error_exit("no_vec_cur must be 2 or 3 or 4");
  const int jd = phases.decayDir(), g5 = 15, g5gt = 15 ^ 1 << jd;
  const int axial = 3 * no_vec_cur;

  // The quarks one step on in every direction; only those beyond the node's faces travel.
  using Next = decltype(Neighbors(quark_prop_1, FORWARD, 0));
  std::vector<Next> S1_next, S2_next;
  for (int mu = 0; mu < Nd; ++mu) {
    S1_next.emplace_back(quark_prop_1, FORWARD, mu);
    S2_next.emplace_back(quark_prop_2, FORWARD, mu);
  }
  for (int mu = 0; mu < Nd; ++mu) S1_next[mu].wait(), S2_next[mu].wait();

  SliceSums sums(axial + 2, phases);
  const auto antiquark = [](const Quark& S) { return gamma(g5) * S * gamma(g5); };
  forEachSiteNearTheLast([&](int i) { // reads 5184 bytes a site
    const Quark& S = quark_prop_1.elem(i);
    const Quark A = antiquark(quark_prop_2.elem(i));

    for (int mu = 0, k = 0; mu < Nd; ++mu) {
      const Quark US = u[mu].elem(i) * S1_next[mu].at(i), UA = u[mu].elem(i) * antiquark(S2_next[mu].at(i));
      if (mu == jd) {
        sums.add(axial, i, -0.5 * (dot(A, gamma(g5gt) * US * gamma(g5)) - dot(gamma(g5gt) * UA * gamma(g5), S)));
        continue;
      }
      const GammaMatrix& g = gamma(1 << mu);
      const Quark USg = US * g, UAg = UA * g;
      const double gammaTerms = dot(A, g * USg) + dot(g * UAg, S);
      sums.add(k, i, 0.5 * gammaTerms);
      sums.add(k + 3, i, 0.5 * (gammaTerms - dot(A, USg) + dot(UAg, S)));
      if (no_vec_cur >= 3) sums.add(k + 6, i, -dot(A, gamma(1 << mu ^ 1 << jd) * S * g));
      if (no_vec_cur >= 4) sums.add(k + 9, i, dot(A, g * S * g));
      ++k;
    }
    sums.add(axial + 1, i, -dot(A, gamma(g5gt) * S * gamma(g5)));
  });
  sums.sumOverNodes();

  push(xml, xml_group);
  write(xml, "num_vec_cur", no_vec_cur);
  sums.write(xml, "Vector_currents", "vector_current", 0, axial, t0);
  sums.write(xml, "Axial_currents", "axial_current", axial, 2, t0);
  pop(xml);
}
} // namespace Kestrel
