/*
 * Computes correlators for a fixed list of baryons made from two quark propagators, and writes
 * them by number. The raw correlators count lattice slices; the writing form shifts them to start
 * at the source, mends the signs at the boundary, and can average them with their time-reversed
 * partners. The shift comes before the signs, which are chosen by the distance from the source.
 */
#include "meas/hadron/barhqlq_w.h"

#include "meas/hadron/barspinmat_w.h"
#include "meas/hadron/baryon_2pt_w.h"

namespace Kestrel {
namespace {
// By "baryon_num".
std::vector<Baryon> baryonList()
{
  using namespace Baryon2PtContractions;
  using namespace BaryonSpinMats;
  // The position in this list is the "baryon_num" of the output, so entries must not be moved or
  // dropped, not even the repeated one.
  return {
      {sigma, Tmixed(), Cg5()},           // 0: for one quark kind the proton
      {lambda, Tmixed(), Cg5()},          // 1
      {sigmast, Tmixed(), Cgm()},         // 2: for one quark kind the Delta
      {sigma, Tmixed(), Cg5g4()},         // 3
      {lambda, Tmixed(), Cg5g4()},        // 4
      {sigmast, Tmixed(), Cg4m()},        // 5
      {sigma, Tmixed(), Cg5NR()},         // 6
      {lambda, Tmixed(), Cg5NR()},        // 7
      {sigmast, 4.0 * Tmixed(), CgmNR()}, // 8
      {sigma, Tunpol(), Cg5()},           // 9
      {sigma, Tunpol(), Cg5g4()},         // 10
      {sigma, Tunpol(), Cg5NR()},         // 11
      {lambdaNaive, Tunpol(), Cg5()},     // 12
      {xi, Tunpol(), Cg5()},              // 13
      {lambdaNaive, Tunpol(), Cg5()},     // 14: the same as 12
      {xi, Tmixed(), Cg5()},              // 15
  };
}

// The same of -Gamma(7) q Gamma(7) in place of every quark q: the matrices go to the spins that they act on.
std::vector<Baryon> timeReversed(std::vector<Baryon> baryons)
{
  for (Baryon& baryon : baryons) {
    // Each of the three quarks brings a minus sign, and their product is the one sign in front of
    // T. Cg therefore gets none.
    baryon.T = -(Gamma(7) * baryon.T * Gamma(7));
    baryon.Cg = Gamma(7) * baryon.Cg * transpose(Gamma(7) * SpinMatrix(1.0));
  }
  return baryons;
}

multi1d<Correlator> project(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
                            const SftMom& phases, const std::vector<Baryon>& baryons)
{
  return phases.sft(baryon2pt(quark_prop_1, quark_prop_2, baryons));
}
} // namespace

void barhqlq(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2, const SftMom& phases,
             multi1d<Correlator>& barprop)
{
  barprop = project(quark_prop_1, quark_prop_2, phases, baryonList());
}

void barhqlq(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2, const SftMom& phases, int t0,
             int bc_spec, bool time_rev, XMLWriter& xml, const std::string& xml_group)
{
  multi1d<Correlator> correlators;
  barhqlq(quark_prop_1, quark_prop_2, phases, correlators);
  const int Lt = phases.numSlices();
  for (Correlator& corr : correlators) {
    corr = fromSource(corr, t0);
    if (bc_spec < 0)
      for (int k = 0; k < phases.numMomenta(); ++k)
        for (int tau = Lt - t0; tau < Lt; ++tau) corr[k][tau] = -corr[k][tau];
  }

  // The condition admits bc_spec of 1 and -1. With any other value the average is left out, even
  // if time_rev is set.
  if (time_rev && bc_spec * bc_spec == 1) {
    const multi1d<Correlator> reversed = project(quark_prop_1, quark_prop_2, phases, timeReversed(baryonList()));
    for (int b = 0; b < correlators.size(); ++b)
      for (int k = 0; k < phases.numMomenta(); ++k)
        for (int tau = 0; tau < Lt; ++tau) {
          const double sign = bc_spec < 0 && tau > t0 ? -1 : 1; // beyond the boundary
          Complex& corr = correlators[b][k][tau];
          // reversed still counts lattice slices, so the partner of tau is the slice tau before
          // the source. With Lt = 64 and t0 = 10, tau = 3 reads slice 7, and tau = 12 reads slice
          // 62, which lies across the boundary.
          corr = 0.5 * (corr + sign * reversed[b][k][(t0 - tau + Lt) % Lt]);
        }
  }
  writeCorrelators(xml, xml_group, "baryon_num", "barprop", phases, correlators);
}
} // namespace Kestrel
