/*
 * Builds meson blocks as products of matrices whose single index runs over spin and colour.
 * SliceProducts sums the conjugated second quark times the first over each slice and momentum;
 * compute_qqbar() then counts time from the source and applies gamma_5, and write_qqbar() stores
 * the blocks.
 */
#include "meas/hadron/qqbar_w.h"

#include "meas/hadron/hadron_correlators.h"
#include "meas/hadron/slice_products.h"

namespace Kestrel {
void compute_qqbar(multi2d<Propagator>& qqbar, const LatticePropagator& q1, const LatticePropagator& q2,
                   const SftMom& phases, int t0)
{
  WrenIO::cout << "Starting the qqbar code" << std::endl;

  constexpr int N = Ns * Nc;
  // Splits the joint index: 7 means spin 2 and colour 1.
  const auto element = [](auto& q, int row, int column) -> auto&
  {
    return q.elem(row / Nc, column / Nc).elem(row % Nc, column % Nc);
  };
  using Products = SliceProducts<N, N, N>;
  const auto antiquark = [&](Products::Left& A, const LaneSites& lanes) {
    LanePropagator S2;
    load(S2, q2, lanes);
    // Swapping i and k along with conj() gives the adjoint of q2.
    for (int i = 0; i < N; ++i)
      for (int k = 0; k < N; ++k) A[i][k] = conj(element(S2, k, i));
  };
  const Products sums(phases, antiquark, [&](int x, int k, int j) { return element(q1.elem(x), k, j); });

  const int Lt = phases.numSlices();
  for (int m = 0; m < phases.numMomenta(); ++m)
    for (int t = 0; t < Lt; ++t) {
      Propagator P;
      for (int i = 0; i < N; ++i)
        for (int j = 0; j < N; ++j) element(P.elem(), i, j) = sums(m, t, i, j).elem().elem().elem();
      // gamma_5 is the same at every site, so it is applied once after the sum. With Lt = 8 and t0
      // = 5, slice 2 goes to entry 5.
      qqbar[m][(t - t0 + Lt) % Lt] = Gamma(15) * P;
    }
  WrenIO::cout << "Finished the qqbar code" << std::endl;
}

void write_qqbar(WrenFileWriter& file, const multi2d<Propagator>& qqbar, const SftMom& phases, const std::string& type,
                 const std::string& sink)
{
  for (int m = 0; m < phases.numMomenta(); ++m) {
    XMLBufferWriter record_xml;
    describeBlock(record_xml, "qqbar_desc", phases.momentum(m), type, sink);
    write(file, record_xml, qqbar[m]);
  }
}
} // namespace Kestrel
