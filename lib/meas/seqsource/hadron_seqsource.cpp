/*
 * Holds what the sequential sources share: reading and checking the sink, finding the site where
 * the quarks start, projecting to the sink's momentum and tying a solved sequential propagator
 * back to the source. The source site is state that setTSrce() takes from the propagator records;
 * phases() and momentumProject() read it, so it has to be set before either is used. mesonTrace()
 * fills the same slice over which momentumProject() sums.
 */
#include "meas/seqsource/hadron_seqsource.h"

#include "meas/seqsource/source_and_sink.h"
#include "util/ft/single_phase.h"
#include "util/ft/time_slices.h"

#include <algorithm>
#include <bit>

namespace Kestrel {
void HadronSink::members(Members& m)
{
  m.required("j_decay", j_decay);
  m.required("t_sink", t_sink);
  m.required("sink_mom", sink_mom);
  if (!m.reading()) return;
  // j_decay is checked first because it selects the extent that bounds t_sink.
  if (j_decay < 0 || j_decay >= Nd) abortRun("hadSeqSourceProject: j_decay out of bounds");
  checkedSlice("t_sink", t_sink, j_decay);
  checkedSinkMom(sink_mom);
}

multi1d<int> commonToAll(const ForwardHeaders& forward_headers, multi1d<int> (*query)(const ForwardProp_t&),
                         const char* complaint)
{
  // The first header is the reference for the others, so an empty list has to be refused before it
  // is read.
  if (forward_headers.size() == 0) throw std::string("a sequential source needs forward propagators, but has none");
  multi1d<int> first = query(forward_headers[0]);
  for (int i = 1; i < forward_headers.size(); ++i)
    if (!std::ranges::equal(query(forward_headers[i]), first)) abortRun(complaint);
  return first;
}

template <class T>
HadronSeqSource<T>::HadronSeqSource(const HadronSink& sink) : sink(sink), slices(timeSlices(sink.j_decay))
{
}

template <class T> void HadronSeqSource<T>::setTSrce(const ForwardHeaders& forward_headers)
{
  const auto site = [](const ForwardProp_t& header) { return checkedTSrce(header.prop_source); };
  getTSrce() =
      commonToAll(forward_headers, site, "hadSeqSourceGetTSrce: the t_srce in the forward props are not all equal");
}

template <class T> LatticeComplex HadronSeqSource<T>::phases() const
{
  return singlePhase(getTSrce(), getSinkMom(), getDecayDir());
}

template <class T> Complex HadronSeqSource<T>::momentumProject(const LatticeComplex& corr) const
{
  return sum(phases() * corr, sinkSlice());
}

template <class T>
Complex HadronSeqSource<T>::tieBack(const GaugeField&, const SequentialProp_t& seqprop_header, const T& S,
                                    int gamma_insertion)
{
  setTSrce(seqprop_header.forward_props);
  // The trace is cyclic, so tr[gamma_5 S^+ gamma_5 Gamma] = tr[S^+ gamma_5 Gamma gamma_5] and the
  // gammas collect in one matrix. They do not act on colour, which can therefore be traced out
  // first.
  const SpinMatrix closing = Gamma(15) * SpinMatrix(1.0) * Gamma(gamma_insertion) * Gamma(15);
  return valueAtSite(trace(adj(traceColor(S)) * closing), t_srce);
}

template class HadronSeqSource<LatticePropagator>;

const LatticePropagator& MesonSeqSourceBase::check1Args(const char* name,
                                                        const multi1d<LatticePropagator>& forward_props)
{
  if (forward_props.size() != 1) abortRun(std::string(name) + ": expect only 1 prop");
  return forward_props[0];
}

LatticeComplex MesonSeqSourceBase::mesonTrace(const LatticePropagator& antiquark, int sink,
                                              const LatticePropagator& quark, int source) const
{
  // The inner product is tr[antiquark^+ (left quark right)]; moving the last gamma_5 round the
  // trace gives the form with gamma_5 on both sides of antiquark^+.
  const GammaMatrix left = gammaMatrices[15] * gammaMatrices[sink], right = gammaMatrices[source] * gammaMatrices[15];
  LatticeComplex corr = zero;
  forEachSite(sinkSlice(),
              [&](int i) { corr.elem(i) = localInnerProduct(antiquark.elem(i), left * quark.elem(i) * right); });
  return corr;
}

int MesonSeqSourceBase::sign_g5adjGfg5(int n)
{
  // The bits of n say which gamma_mu are in the product. Reversing k of them gives (-1)^(k(k-1)/2)
  // and passing gamma_5 through gives (-1)^k, so k = 0 to 4 yields +, -, -, +, +. For example n =
  // 5 has two bits and gives -1, n = 7 has three and gives 1.
  const int factors = std::popcount(unsigned(n));
  return factors == 1 || factors == 2 ? -1 : 1;
}
} // namespace Kestrel
