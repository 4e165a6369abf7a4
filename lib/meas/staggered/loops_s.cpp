/*
 * Turns a noise field and its solution into one complex number a time slice, stores it by sample,
 * and writes single samples or the mean with its error. A table of operators gives each loop its
 * name, corner and sign; estimate() shifts the solution to that corner, contracts it with the
 * noise and applies the sign. compute() stores the result in a LoopSamples that dump() reads, so a
 * sample has to be computed before it is dumped.
 */
#include "meas/staggered/loops_s.h"

#include "meas/staggered/corner_sums.h"
#include "meas/staggered/every_node.h"
#include "meas/staggered/stoch_var.h"

#include <climits>
#include <cstdio>

namespace Kestrel {
struct LoopOperator
{
  // Also the name of the loop's XML group.
  const char* name;
  // One bit a direction: 8 shifts along direction 3 alone, 7 along 0, 1 and 2, and 15 along all
  // four.
  int corner;
  CornerSign sign;
};

namespace LoopOperators {
using namespace CornerSigns;
// clang-format off
const LoopOperator
    localScalar   {"loop_one_cross_one",          0,  one},
    oneLinkScalar {"loop_gamma3_cross_one",       8,  alpha3},
    zeroLink      {"loop_gamma5_cross_gamma5",    0,  alpha0 * beta1},
    threeLink     {"loop_gamma3gamma5_cross_one", 7,  alpha0 * alpha1 * alpha2},
    fourLink      {"loop_gamma5_cross_one",       15, -alpha0 * alpha1 * alpha2 * alpha3},
    fourLinkKilcup{"loop_gamma5_cross_one_k",     15, -alpha0 * alpha1 * alpha2 * alpha3};
// clang-format on
} // namespace LoopOperators

namespace {
multi1d<Complex> estimate(const staggered_estimator& estimator, const LoopOperator& op,
                          const LatticeStaggeredFermion& eta, const LatticeStaggeredFermion& psi)
{
  // Corner 0 needs no shift, so these loops use no links and do not end the run on any type of
  // shift.
  if (op.corner == 0) return CornerSums(eta, psi).times(op.sign);
  return CornerSums(eta, estimator.shift_deltaProp(cornerVector(op.corner), psi)).times(op.sign);
}
} // namespace

LoopSamples::LoopSamples(int t_length, int Nsamp) : t_length(t_length), Nsamp(Nsamp)
{
  // The product is formed in long, so that where long is wider than int it cannot overflow before
  // the test. With 64 slices, 33554431 samples pass and 33554432 do not.
  if (Nsamp < 1 || long(Nsamp) * t_length > INT_MAX)
    abortRun("staggered loops: cannot take " + std::to_string(Nsamp) + " samples");
  corr.resize(Nsamp, t_length);
  // A sample that is not set counts as zero in the mean.
  corr = zero;
}

void LoopSamples::writeMean(XMLWriter& xml, const std::string& tag, const std::string& suffix) const
{
  multi1d<Complex> mean(t_length);
  mean = zero;
  // Gives only the sum: nothing in this function divides by Nsamp, so stoch_var() has to come
  // before the write.
  for (int i = 0; i < Nsamp; ++i) mean += corr[i];
  multi1d<Real> err_re(t_length), err_im(t_length);
  stoch_var(mean, corr, err_re, err_im, t_length, Nsamp);

  push(xml, "Mean" + suffix);
  write(xml, tag, mean);
  pop(xml);
  push(xml, "MeanError" + suffix);
  write(xml, tag, err_re);
  pop(xml);
}

staggered_estimator::staggered_estimator(const std::string& outer_tag, const GaugeField& u,
                                         Stag_shift_option type_of_shift)
    : outer_tag(outer_tag), u(u), type_of_shift(type_of_shift)
{
  if (u.size() != Nd) abortRun(outer_tag + ": the gauge field has " + std::to_string(u.size()) + " directions");
}

LatticeStaggeredFermion staggered_estimator::shift_deltaProp(const multi1d<int>& delta,
                                                             const LatticeStaggeredFermion& src) const
{
  if (type_of_shift == SYM_GAUGE_INVAR) return shiftDeltaPropCov(delta, src, u, true);
  // As unsigned, a negative value becomes large and is caught by the same comparison.
  if (unsigned(type_of_shift) > SYM_GAUGE_INVAR) abortUnsupportedShift(type_of_shift);
  printOnEveryNode(type_of_shift == SYM_NON_GAUGE_INVAR ? "ERROR SHIFT: SNGI" : "ERROR SHIFT: GI");
  Wren_abort(1);
}

void staggered_estimator::pushSample(XMLWriter& xml, int isample) const
{
  // Sample 7 gives Meas000007. With a 32-bit int, 16 bytes just hold the prefix, up to 11
  // characters of number and the closing zero.
  char name[16];
  std::snprintf(name, sizeof name, "Meas%06d", isample);
  push(xml, outer_tag);
  push(xml, name);
}

void staggered_estimator::pushMeans(XMLWriter& xml) const
{
  // Indexed by the value of type_of_shift, so the order has to follow the enumeration. A value
  // outside it writes no SHIFT.
  constexpr const char* shifts[] = {"NON_GAUGE_INVAR", "GAUGE_INVAR", "SYM_NON_GAUGE_INVAR", "SYM_GAUGE_INVAR"};
  push(xml, outer_tag);
  if (unsigned(type_of_shift) <= SYM_GAUGE_INVAR) write(xml, "SHIFT", shifts[type_of_shift]);
}

// op is kept by reference and has to outlive the loop, as the constants in LoopOperators do.
staggered_loops::staggered_loops(const LoopOperator& op, int t_length, int Nsamp, const GaugeField& u,
                                 Stag_shift_option type_of_shift)
    : staggered_estimator(op.name, u, type_of_shift), op(op), samples(t_length, Nsamp)
{
}

void staggered_loops::compute(const LatticeStaggeredFermion& eta, const LatticeStaggeredFermion& psi, int isample)
{
  samples.set(isample, estimate(*this, op, eta, psi));
}

void staggered_loops::dump(XMLWriter& xml, int isample) const
{
  pushSample(xml, isample);
  samples.writeSample(xml, "loop", isample);
  pop(xml);
  pop(xml);
}

void staggered_loops::dump(XMLWriter& xml) const
{
  pushMeans(xml);
  samples.writeMean(xml, "loop");
  pop(xml);
}

void fourlink_pseudoscalar_kilcup_loop::compute(const LatticeStaggeredFermion& psi, int isample, Real mass)
{
  // The shifted solution goes first because that is the side to be conjugated. No noise field
  // enters.
  multi1d<Complex> slices = CornerSums(shift_deltaProp(cornerVector(op.corner), psi), psi).times(op.sign);
  // A mass of 0.05 scales each slice by 0.1.
  for (Complex& slice : slices) slice *= 2 * mass;
  samples.set(isample, slices);
}

stoch_conn_corr::stoch_conn_corr(const std::string& outer_tag, int t_length, int Nsamp, const GaugeField& u,
                                 Stag_shift_option type_of_shift)
    : staggered_estimator(outer_tag, u, type_of_shift), corr1(t_length, Nsamp), corr2(t_length, Nsamp)
{
}

void stoch_conn_corr::dump(XMLWriter& xml, int isample) const
{
  pushSample(xml, isample);
  corr1.writeSample(xml, "stoch_conn_corr1", isample);
  corr2.writeSample(xml, "stoch_conn_corr2", isample);
  pop(xml);
  pop(xml);
}

void stoch_conn_corr::dump(XMLWriter& xml) const
{
  pushMeans(xml);
  // The suffixes give Mean1, MeanError1, Mean2 and MeanError2, which keeps the two factors apart
  // within one group.
  corr1.writeMean(xml, "stoch_conn_corr1", "1");
  corr2.writeMean(xml, "stoch_conn_corr2", "2");
  pop(xml);
}

void fourlink_pseudoscalar_stoch_conn::compute(const LatticeStaggeredFermion& eta1, const LatticeStaggeredFermion& eta2,
                                               const LatticeStaggeredFermion& psi1, const LatticeStaggeredFermion& psi2,
                                               int isample)
{
  // The noise of one field meets the solution of the other. Averaged over independent fields, the
  // product of the two factors joins both quark lines into one trace; eta1 with psi1 would give a
  // disconnected loop instead.
  corr1.set(isample, estimate(*this, LoopOperators::fourLink, eta1, psi2));
  corr2.set(isample, estimate(*this, LoopOperators::fourLink, eta2, psi1));
}
} // namespace Kestrel
