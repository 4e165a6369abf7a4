#include "meas/hadron/qqbar_w.h"

#include "meas/hadron/hadron_correlators.h"

namespace Kestrel {
void compute_qqbar(multi2d<Propagator>& qqbar, const LatticePropagator& q1, const LatticePropagator& q2,
                   const SftMom& phases, int t0)
{
  WrenIO::cout << "Starting the qqbar code" << std::endl;

  // One field for each of the 144 elements: they share the transform over momenta, and one global sum.
  constexpr int elements = Ns * Ns * Nc * Nc;
  const auto element = [](auto& P, int n) -> auto&
  {
    const auto [b, a, j, i] = crtesn(n, std::array{Nc, Nc, Ns, Ns});
    return P.elem(i, j).elem(a, b);
  };
  const LatticePropagator P = Gamma(15) * (adj(q2) * q1);
  multi1d<LatticeComplex> fields(elements);
  constexpr int run = 16; // sites whose propagators stay in the cache while their elements are handed out
  for (int first = 0; first < Layout::sitesOnNode(); first += run)
    for (int n = 0; n < elements; ++n)
      for (int x = first; x < std::min(first + run, Layout::sitesOnNode()); ++x)
        fields[n].elem(x).elem().elem() = element(P.elem(x), n);

  const multi1d<Correlator> sums = phases.sft(fields);
  for (int n = 0; n < elements; ++n) {
    const Correlator corr = fromSource(sums[n], t0);
    for (int m = 0; m < phases.numMomenta(); ++m)
      for (int t = 0; t < phases.numSlices(); ++t) element(qqbar[m][t].elem(), n) = corr[m][t].elem().elem().elem();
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
