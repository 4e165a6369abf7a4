/*
 * Computes time correlators of two static-light mesons and of the pair they form. For each source
 * a static line yields the static quark's colour matrices by slice and picks the light
 * propagators' values on that line. joined() multiplies the two into one matrix in spin and colour
 * per slice, and the traces below are built from four such products. The pair's correlators all go
 * through line1, and the results are held until they are written together in one XML group.
 */
#include "meas/hadron/mesQlPOT_w.h"

#include "meas/hadron/barspinmat_w.h"
#include "meas/hadron/static_line.h"

namespace Kestrel {
namespace {
// By slice: a light antiquark, joined at its sink to the static quark of a line.
multi1d<Propagator> joined(const LatticePropagator& light, const StaticLine& line, const multi1d<ColorMatrix>& Q)
{
  multi1d<Propagator> S = line.valuesOf(light);
  for (int t = 0; t < S.size(); ++t) S[t] = adj(S[t]) * Q[t];
  return S;
}

void done(const char* text) { WrenIO::cerr << text << std::endl; }
} // namespace

void QlQlPOT(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const multi1d<int>& x1, const multi1d<int>& x2,
             const SftMom& phases, XMLWriter& xml, const std::string& xml_group)
{
  const StaticLine line1(x1, phases.numSlices()), line2(x2, phases.numSlices());
  // The pair's traces combine entry t of both lines, which makes sense only if both start on the
  // same slice. The check comes before push(), so no empty group is left behind.
  if (line1.sourceSlice() != line2.sourceSlice()) return done("Sources must be at the same time slice");

  using namespace BaryonSpinMats;
  // P_U + P_D is twice Tunpol(), so the mean of a U and a D correlator of one meson is its trace
  // with Tunpol() alone.
  const SpinMatrix P_U = Tunpol() + Tpol(), P_D = Tunpol() - Tpol(), M0 = Cg5NR(), M0T = transpose(M0);
  const multi1d<ColorMatrix> Q1 = line1.quark(u), Q2 = line2.quark(u);
  // Bij = Si^+ Qj. The pair counts as standing on the first line.
  const multi1d<Propagator> B11 = joined(quark_prop_1, line1, Q1), B12 = joined(quark_prop_1, line2, Q2),
                            B21 = joined(quark_prop_2, line1, Q1), B22 = joined(quark_prop_2, line2, Q2);

  const auto meson = [&](const StaticLine& line, const multi1d<Propagator>& B, const SpinMatrix& P) {
    return line.correlator(phases, [&](int t) -> Complex { return trace(P * B[t]); });
  };
  const auto C1U = meson(line1, B11, P_U), C1D = meson(line1, B11, P_D);
  const auto C2U = meson(line2, B22, P_U), C2D = meson(line2, B22, P_D);
  done("Done with single meson correlators ");
  done(" Done shifting q2 Q2");
  done(" Done shifting q1 Q2");

  const auto direct = [&](const SpinMatrix& P) {
    return line1.correlator(phases, [&](int t) -> Complex { return trace(P * B11[t]) * trace(P * B22[t]); });
  };
  const auto exchange = [&](const SpinMatrix& P) {
    // The light quarks swap partners, so a single trace runs through both mesons where direct()
    // has two. The swap of fermions brings the minus sign.
    return line1.correlator(phases, [&](int t) -> Complex { return -trace(B12[t] * P * B21[t] * P); });
  };
  const auto DU = direct(P_U), DD = direct(P_D), EU = exchange(P_U), ED = exchange(P_D);
  done(" Done with S=1 correlators");

  const auto D0 = line1.correlator(phases, [&](int t) -> Complex {
    return trace(traceColor(B11[t]) * M0 * traceColor(transposeSpin(B22[t])) * M0T);
  });
  const auto E0 =
      line1.correlator(phases, [&](int t) -> Complex { return -trace(B12[t] * M0 * transposeSpin(B21[t]) * M0); });
  done(" Done with S=0 correlators");

  const auto writeSum = [&](const char* name, auto sum) {
    // Meson2 is read with line1's length too. That holds because both lines have the same number
    // of slices and the same source slice.
    multi1d<Complex> corr(line1.length());
    for (int t = 0; t < corr.size(); ++t) corr[t] = sum(t);
    write(xml, name, corr);
  };
  push(xml, xml_group);
  write(xml, "Meson1U", C1U);
  write(xml, "Meson1D", C1D);
  write(xml, "Meson2U", C2U);
  write(xml, "Meson2D", C2D);
  writeSum("Meson1", [&](int t) -> Complex { return 0.5 * (C1U[t] + C1D[t]); });
  writeSum("Meson2", [&](int t) -> Complex { return 0.5 * (C2U[t] + C2D[t]); });
  write(xml, "A1S1Sp1", DU);
  write(xml, "A1S1Sm1", DD);
  write(xml, "A2S1Sp1", EU);
  write(xml, "A2S1Sm1", ED);
  write(xml, "A1S0", D0);
  write(xml, "A2S0", E0);
  // The factor averages the two spin directions. With DU = DD = 4 and EU = ED = -1, I1S1 is 3 and
  // I0S1 is 5.
  writeSum("I1S1", [&](int t) -> Complex { return 0.5 * (DU[t] + DD[t] + EU[t] + ED[t]); });
  writeSum("I0S1", [&](int t) -> Complex { return 0.5 * (DU[t] + DD[t] - EU[t] - ED[t]); });
  writeSum("I1S0", [&](int t) -> Complex { return D0[t] + E0[t]; });
  writeSum("I0S0", [&](int t) -> Complex { return D0[t] - E0[t]; });
  pop(xml);
}
} // namespace Kestrel
