/*
 * Measures six disconnected loops, and in one variant a connected correlator too, on a series of
 * noise samples. Each entry function opens an XML group, packs its arguments into a Sampling and
 * has the estimators made from it. forEachSample() then seeds the generator, draws and solves the
 * noise fields, and hands each finished sample to a callback that feeds the estimators. The means
 * are written after the last sample, and the group is closed after them.
 */
#include "meas/staggered/ks_local_loops.h"

#include "meas/smear/fuzz_smear.h"
#include "meas/staggered/every_node.h"
#include "meas/staggered/loops_s.h"
#include "meas/staggered/volume_source_s.h"

#include <vector>

namespace Kestrel {
namespace {
using Quark = LatticeStaggeredFermion;

// The parameters that the parts of a run share. SixLoops keeps a reference to it, so it has to
// outlive the loops.
struct Sampling
{
  // The defaults let the version that reads XML leave the flags out at first and fill them in
  // afterwards.
  bool gauge_shift = false, sym_shift = false, loop_checkpoint = false;
  int t_length;
  Real Mass;
  int Nsamp;
  Real RsdCG;
  int CFGNO;
  VolSrc volume_source;
  int src_seperation, j_decay;

  // Estimator needs a constructor with these four arguments in this order. The type of shift is
  // worked out from the flags here, so they must be final before the first estimator is made.
  template <class Estimator> Estimator estimator(const GaugeField& u) const
  {
    return {t_length, Nsamp, u, shiftOption(gauge_shift, sym_shift)};
  }
};

// Leaves the group open for the samples and means; the caller's side has to pop it.
void pushGroup(XMLWriter& xml_out, const std::string& name, const Real& Mass, VolSrc volume_source, int Nsamp)
{
  push(xml_out, name);
  write(xml_out, "Mass", Mass);
  write_out_source_type(xml_out, volume_source);
  write(xml_out, "Number_of_samples", Nsamp);
}

// Holds the six loop estimators and feeds them the same sample. The array loops points at members
// of this very object, so a copy would still point into the original.
class SixLoops
{
public:
  SixLoops(const Sampling& s, const GaugeField& u, XMLWriter& xml_out) : s(s), u(u), xml_out(xml_out) {}

  void add(int k, const Quark& eta, const Quark& psi, const Quark& psi_fuzz)
  {
    // These four take the solution as the caller prepared it, fuzzed or not. The last two entries
    // of loops are left out because they need the plain psi.
    for (staggered_loops* loop : {loops[0], loops[1], loops[2], loops[3]}) loop->compute(eta, psi_fuzz, k);
    // Called by its own type and not through loops, because its override of the base's compute()
    // does nothing.
    kilcup.compute(psi, k, s.Mass);
    zeroLink.compute(eta, psi, k);
    // Comes after all six computations, as dump(xml_out, k) reads back what compute() stored for
    // sample k.
    if (s.loop_checkpoint)
      for (const staggered_loops* loop : loops) loop->dump(xml_out, k);
  }
  void writeMeans() const
  {
    for (const staggered_loops* loop : loops) loop->dump(xml_out);
  }

private:
  // s and u have to stay ahead of the estimators, whose initialisers use them: members are built
  // in the order of their declaration.
  const Sampling& s;
  const GaugeField& u;
  XMLWriter& xml_out;
  local_scalar_loop scalar = s.estimator<local_scalar_loop>(u);
  non_local_scalar_loop oneLink = s.estimator<non_local_scalar_loop>(u);
  threelink_pseudoscalar_loop threeLink = s.estimator<threelink_pseudoscalar_loop>(u);
  fourlink_pseudoscalar_loop fourLink = s.estimator<fourlink_pseudoscalar_loop>(u);
  fourlink_pseudoscalar_kilcup_loop kilcup = s.estimator<fourlink_pseudoscalar_kilcup_loop>(u);
  zerolink_pseudoscalar_loop zeroLink = s.estimator<zerolink_pseudoscalar_loop>(u);
  // The order counts: add() takes entries 0 to 3 as the loops that may see a fuzzed solution, and
  // the output follows this order too.
  staggered_loops* const loops[6] = {&scalar, &oneLink, &threeLink, &fourLink, &kilcup, &zeroLink};
};

// Draws n noise fields a sample, all on the same piece of a dilution, solves for them and logs that. Then
// measure(k, columns). Several samples are solved together.
template <int n, class Measure>
void forEachSample(const Sampling& s, const StaggeredSolver& solver, XMLWriter& xml_out, Measure measure)
{
  if (s.CFGNO == 0) abortRun("staggered loops: CFGNO must not be 0, a seed from which all random numbers are 0");
  RNG::setrn(Seed(s.CFGNO));

  struct
  {
    // One dilution state for each of the n fields of a sample, kept from sample to sample. With a
    // set of its own, no field moves another one's state on, so the fields of a sample stay on the
    // same piece.
    int slice = 0, color = 0, parity = 0, corner = 0;
  } pieces[n];
  // Kept by sample, since the generator may have moved on to later samples by the time a solution
  // is logged.
  std::vector<Seed> seeds(s.Nsamp);
  std::array<SolvedColumn, n> sample;

  const auto draw = [&](int i, Quark& eta) {
    // i counts noise fields over the whole run: with n = 2, field 5 is the second of sample 2. The
    // seed is saved before the first field of a sample is drawn, so that it stands for all n of
    // them. This needs the draws to come in rising order of i.
    if (i % n == 0) RNG::savern(seeds[i / n]);
    auto& [slice, color, parity, corner] = pieces[i % n];
    fill_volume_source(eta, s.volume_source, s.t_length, &slice, &color, &parity, &corner, s.src_seperation, s.j_decay);
  };
  const auto announce = [&](int i) {
    if (i % n == 0) WrenIO::cout << "SEED = " << seeds[i / n] << std::endl << "Noise sample: " << i / n << std::endl;
  };
  solveColumns(*solver, n * s.Nsamp, draw, announce, [&](int i, SolvedColumn& column) {
    // The swap takes over the solved column without copying the fields. A sample is passed on when
    // its last column is in: with n = 2, i = 4 is only stored, and i = 5 logs and measures sample
    // 2. Columns have to arrive in rising order, or sample would mix fields of different samples.
    std::swap(sample[i % n], column);
    if (i % n < n - 1) return;
    push(xml_out, "Qprop_noise");
    write(xml_out, "Noise_number", i / n);
    write(xml_out, "RsdCG", s.RsdCG);
    // One field a sample gives n_count, two give n_count1 and n_count2.
    for (int j = 0; j < n; ++j)
      write(xml_out, n == 1 ? "n_count" : "n_count" + std::to_string(j + 1), sample[j].result.n_count);
    write(xml_out, "Seed", seeds[i / n]);
    pop(xml_out);
    measure(i / n, sample);
  });
}

// fuzzed(psi) is what the loops with a choice see of a solution.
template <class Fuzzed>
void measureLoops(const Sampling& s, const StaggeredSolver& solver, Quark& q_source, Quark& psi, const GaugeField& u,
                  XMLWriter& xml_out, Fuzzed fuzzed)
{
  // Made before any noise is drawn: the estimators end the run on a sample count below 1, before
  // forEachSample() sizes its seeds by that count.
  SixLoops loops(s, u, xml_out);
  forEachSample<1>(s, solver, xml_out, [&](int k, const auto& sample) {
    // The caller's fields are set first, since fuzzed() works on psi and may return a reference to
    // it, as std::identity does.
    q_source = sample[0].chi, psi = sample[0].psi;
    loops.add(k, q_source, psi, fuzzed(psi));
  });
  loops.writeMeans();
  // Closes the group that pushGroup() opened in the calling function.
  pop(xml_out);
}
} // namespace

void ks_local_loops(const StaggeredSolver& solver, Quark& q_source, Quark& psi, const GaugeField& u, XMLWriter& xml_out,
                    bool gauge_shift, bool sym_shift, bool loop_checkpoint, int t_length, Real Mass, int Nsamp,
                    Real RsdCG, int CFGNO, VolSrc volume_source, int src_seperation, int j_decay)
{
  pushGroup(xml_out, "local_loops_s", Mass, volume_source, Nsamp);
  const Sampling s{.gauge_shift = gauge_shift,
                   .sym_shift = sym_shift,
                   .loop_checkpoint = loop_checkpoint,
                   .t_length = t_length,
                   .Mass = Mass,
                   .Nsamp = Nsamp,
                   .RsdCG = RsdCG,
                   .CFGNO = CFGNO,
                   .volume_source = volume_source,
                   .src_seperation = src_seperation,
                   .j_decay = j_decay};
  measureLoops(s, solver, q_source, psi, u, xml_out, std::identity());
}

void ks_local_loops(const StaggeredSolver& solver, Quark& q_source, Quark& psi, const GaugeField& u,
                    XMLFileWriter& xml_out, XMLReader& xml_in, int t_length, Real Mass, int Nsamp, Real RsdCG,
                    int CFGNO, VolSrc volume_source, int src_seperation, int j_decay)
{
  pushGroup(xml_out, "ks_local_loops", Mass, volume_source, Nsamp);
  Sampling s{.t_length = t_length,
             .Mass = Mass,
             .Nsamp = Nsamp,
             .RsdCG = RsdCG,
             .CFGNO = CFGNO,
             .volume_source = volume_source,
             .src_seperation = src_seperation,
             .j_decay = j_decay};
  // The flags have to be in s before measureLoops() makes the estimators. A read that throws a
  // string is reported and thrown on, so nothing is measured with flags left at their defaults.
  try {
    read(xml_in, "/propagator/param/use_gauge_invar_oper", s.gauge_shift);
    read(xml_in, "/propagator/param/use_sym_shift_oper", s.sym_shift);
    read(xml_in, "/propagator/param/loop_checkpoint", s.loop_checkpoint);
  } catch (const std::string& e) {
    WrenIO::cerr << "Error reading data: " + e + "\n";
    throw;
  }
  measureLoops(s, solver, q_source, psi, u, xml_out, std::identity());
}

void ks_fuzz_loops(const StaggeredSolver& solver, Quark& q_source, Quark& psi, Quark& psi_fuzz, const GaugeField& u,
                   const GaugeField& u_smr, XMLWriter& xml_out, bool gauge_shift, bool sym_shift, bool loop_checkpoint,
                   int t_length, Real Mass, int Nsamp, Real RsdCG, int CFGNO, VolSrc volume_source, int fuzz_width,
                   int src_seperation, int j_decay)
{
  pushGroup(xml_out, "fuzz_loops_s", Mass, volume_source, Nsamp);
  write(xml_out, "fuzz_width", fuzz_width);
  // The return type is spelled out to hand back a reference; without it the lambda would return a
  // copy of the field for each sample. psi_fuzz has to be another field than psi, which two of the
  // loops still need unsmeared.
  const auto fuzzed = [&](const Quark& psi) -> const Quark& {
    fuzz_smear(u_smr, psi, psi_fuzz, fuzz_width, j_decay);
    return psi_fuzz;
  };
  const Sampling s{.gauge_shift = gauge_shift,
                   .sym_shift = sym_shift,
                   .loop_checkpoint = loop_checkpoint,
                   .t_length = t_length,
                   .Mass = Mass,
                   .Nsamp = Nsamp,
                   .RsdCG = RsdCG,
                   .CFGNO = CFGNO,
                   .volume_source = volume_source,
                   .src_seperation = src_seperation,
                   .j_decay = j_decay};
  measureLoops(s, solver, q_source, psi, u, xml_out, fuzzed);
}

void ks_local_loops_and_stoch_conn(const StaggeredSolver& solver, Quark& q_source, Quark& psi, const GaugeField& u,
                                   XMLWriter& xml_out, bool gauge_shift, bool sym_shift, bool loop_checkpoint,
                                   int t_length, Real Mass, int Nsamp, Real RsdCG, int CFGNO, VolSrc volume_source,
                                   int src_seperation, int j_decay)
{
  pushGroup(xml_out, "local_loops_s", Mass, volume_source, Nsamp);
  const Sampling s{.gauge_shift = gauge_shift,
                   .sym_shift = sym_shift,
                   .loop_checkpoint = loop_checkpoint,
                   .t_length = t_length,
                   .Mass = Mass,
                   .Nsamp = Nsamp,
                   .RsdCG = RsdCG,
                   .CFGNO = CFGNO,
                   .volume_source = volume_source,
                   .src_seperation = src_seperation,
                   .j_decay = j_decay};
  SixLoops loops(s, u, xml_out);
  auto connected = s.estimator<fourlink_pseudoscalar_stoch_conn>(u);
  // The six loops see only the first of the two fields, so their means are over Nsamp values, not
  // 2 * Nsamp. The connected correlator needs both.
  forEachSample<2>(s, solver, xml_out, [&](int k, const auto& sample) {
    q_source = sample[0].chi, psi = sample[0].psi;
    loops.add(k, q_source, psi, psi);
    connected.compute(q_source, sample[1].chi, psi, sample[1].psi, k);
    connected.dump(xml_out, k);
    printOnEveryNode("OUTNOW!!!!");
  });
  loops.writeMeans();
  printOnEveryNode("OUTNOW1!!!!");
  connected.dump(xml_out);
  printOnEveryNode("OUTNOW2!!!!");
  pop(xml_out);
}
} // namespace Kestrel
