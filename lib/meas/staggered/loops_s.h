// Stochastic estimates of staggered quark loops, by time slice of direction 3, from noise eta and psi = M^-1 eta.
#pragma once

#include "meas/staggered/stag_propShift_s.h"

namespace Kestrel {
// The estimates of a quark loop from many noise samples: for each sample one value on every time slice.
class LoopSamples
{
public:
  LoopSamples(int t_length, int Nsamp);
  void set(int isample, const multi1d<Complex>& slices) { corr[isample] = slices; }

  void writeSample(XMLWriter& xml, const std::string& tag, int isample) const { write(xml, tag, corr[isample]); }
  // Writes the mean of all samples and the error of its real part, as the groups "Mean" and "MeanError" with the suffix
  // after their names.
  void writeMean(XMLWriter& xml, const std::string& tag, const std::string& suffix = "") const;

private:
  const int t_length, Nsamp;
  multi2d<Complex> corr;
};

// The base class of all estimators of staggered quark loops: opens their groups in the XML output, and shifts fields
// along the links. Refers to the gauge field that it is made with, which must live longer.
class staggered_estimator
{
public:
  virtual ~staggered_estimator() = default;

  // Shifts src to the corner delta of a hypercube, along the links. The run ends if the type of shift is not
  // SYM_GAUGE_INVAR.
  LatticeStaggeredFermion shift_deltaProp(const multi1d<int>& delta, const LatticeStaggeredFermion& src) const;

protected:
  staggered_estimator(const std::string& outer_tag, const GaugeField& u, Stag_shift_option type_of_shift);

  void pushSample(XMLWriter& xml, int isample) const; // opens two groups
  void pushMeans(XMLWriter& xml) const;               // opens one

private:
  const std::string outer_tag;
  const GaugeField& u;
  const Stag_shift_option type_of_shift;
};

struct LoopOperator; // a name, a corner and a sign

// Estimates one staggered quark loop: the sum of eta^dag O psi over each time slice, from noise eta and psi = M^-1 eta.
// The loop's operator O shifts by one link in some directions, or none, and multiplies by a staggered sign.
class staggered_loops : public staggered_estimator
{
public:
  virtual void compute(const LatticeStaggeredFermion& eta, const LatticeStaggeredFermion& psi, int isample);
  void dump(XMLWriter& xml, int isample) const;
  void dump(XMLWriter& xml) const; // mean and error of all samples

protected:
  staggered_loops(const LoopOperator& op, int t_length, int Nsamp, const GaugeField& u,
                  Stag_shift_option type_of_shift);

  const LoopOperator& op;
  LoopSamples samples;
};

template <const LoopOperator& of> struct StaggeredLoop : staggered_loops
{
  StaggeredLoop(int t_length, int Nsamp, const GaugeField& u, Stag_shift_option type_of_shift)
      : staggered_loops(of, t_length, Nsamp, u, type_of_shift)
  {
  }
};

namespace LoopOperators {
extern const LoopOperator localScalar, oneLinkScalar, zeroLink, threeLink, fourLink, fourLinkKilcup;
}
using local_scalar_loop = StaggeredLoop<LoopOperators::localScalar>;
using non_local_scalar_loop = StaggeredLoop<LoopOperators::oneLinkScalar>;
using zerolink_pseudoscalar_loop = StaggeredLoop<LoopOperators::zeroLink>;
using threelink_pseudoscalar_loop = StaggeredLoop<LoopOperators::threeLink>;
using fourlink_pseudoscalar_loop = StaggeredLoop<LoopOperators::fourLink>;

// Estimates the four-link pseudoscalar loop as 2 m (O psi)^dag psi, from the solution psi and the quark mass m. This
// fluctuates less than eta^dag O psi with the noise eta. O shifts by one link in each direction, with a staggered sign.
struct fourlink_pseudoscalar_kilcup_loop : StaggeredLoop<LoopOperators::fourLinkKilcup>
{
  using StaggeredLoop::StaggeredLoop;
  void compute(const LatticeStaggeredFermion&, const LatticeStaggeredFermion&, int) override {}
  void compute(const LatticeStaggeredFermion& psi, int isample, Real mass);
};

// Estimates a connected correlator of staggered quarks, from two noise fields a sample. Writes two factors, corr1 and
// corr2: the correlator from slice t to t' is the mean of corr1(t) corr2(t') over all samples.
class stoch_conn_corr : public staggered_estimator
{
public:
  virtual void compute(const LatticeStaggeredFermion& eta1, const LatticeStaggeredFermion& eta2,
                       const LatticeStaggeredFermion& psi1, const LatticeStaggeredFermion& psi2, int isample) = 0;
  void dump(XMLWriter& xml, int isample) const;
  void dump(XMLWriter& xml) const;

protected:
  stoch_conn_corr(const std::string& outer_tag, int t_length, int Nsamp, const GaugeField& u,
                  Stag_shift_option type_of_shift);

  LoopSamples corr1, corr2;
};

// Estimates the connected correlator of the four-link pseudoscalar operator O, from its two factors on each time slice:
// eta1^dag O psi2 and eta2^dag O psi1, with the noise fields eta1 and eta2 and their solutions psi1 and psi2.
struct fourlink_pseudoscalar_stoch_conn : stoch_conn_corr
{
  fourlink_pseudoscalar_stoch_conn(int t_length, int Nsamp, const GaugeField& u, Stag_shift_option type_of_shift)
      : stoch_conn_corr("stoch_conn_g5_cross_1", t_length, Nsamp, u, type_of_shift)
  {
  }
  void compute(const LatticeStaggeredFermion& eta1, const LatticeStaggeredFermion& eta2,
               const LatticeStaggeredFermion& psi1, const LatticeStaggeredFermion& psi2, int isample) override;
};
} // namespace Kestrel
