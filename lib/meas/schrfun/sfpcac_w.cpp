/*
 * Solves for the quarks that start at the two boundaries of the Schroedinger functional and
 * contracts them into correlators by slice. The constructor of Functional does the two basic
 * solves and stores their correlators, which writePCAC only reads. joinBoundaries then changes the
 * quark from above and sets f_1, so it has to run once, before writeZV or writeZA. writeZA solves
 * again for each insertion and adds to the count of iterations, which SFpcac therefore writes
 * last.
 */
#include "meas/schrfun/sfpcac_w.h"

#include "actions/ferm/fermbcs/schr_fermbc.h"
#include "meas/schrfun/sfcurcor_w.h"
#include "util/ferm/transf.h"

namespace Kestrel {
namespace {
using Slices = multi1d<Real>;

// Twice the symmetric derivative, without wrapping around the lattice, so t must lie in 1 .. size
// - 2. For f = {1, 4, 9} and t = 1 it is 8.
Real difference(const Slices& f, int t) { return f[t + 1] - f[t - 1]; }

// A field of twelve columns with H = H P, for the projector P = (1 +- gamma_j) / 2 of the boundary that it comes from.
struct BoundaryQuark
{
  explicit BoundaryQuark(const SpinMatrix& P) : P(P) {}
  const SpinMatrix P;
  LatticePropagator H = zero;
};

// Two sources become their solutions. P has rank 2, so the columns of spins 2 and 3 are those of 0 and 1 up to a phase:
// twelve solves serve both quarks. Returns the iterations of all 24 columns.
int solve(const SystemSolver<LatticeFermion>& qprop, BoundaryQuark& first, BoundaryQuark& second)
{
  // With three colours, each is 6: n = 0 .. 5 belongs to the first quark and 6 .. 11 to the
  // second. Within a quark, n % 6 / 2 is the colour and n % 2 the spin, so n = 9 is colour 1, spin
  // 1 of the second.
  constexpr int half = Ns / 2, each = Nc * half;
  const auto quarkOf = [&](int n) -> LatticePropagator& { return (n < each ? first : second).H; };
  int iterations = 0;
  // A batch may span both quarks, and the last one may be shorter: five columns at once give 0 -
  // 4, 5 - 9 and 10 - 11.
  for (int begin = 0; begin < 2 * each; begin += qprop.columnsAtOnce()) {
    const int end = std::min(begin + qprop.columnsAtOnce(), 2 * each);
    std::vector<LatticeFermion> psi(end - begin), chi(end - begin);
    for (int n = begin; n < end; ++n) {
      PropToFerm(quarkOf(n), chi[n - begin], n % each / half, n % half);
      psi[n - begin] = zero;
    }
    // Each solve stands for two columns, its own and the one that the projector gives below, hence
    // the factor 2.
    for (const SystemSolverResults_t& result : qprop.solveColumns(psi, chi)) iterations += 2 * result.n_count;
    // The solution overwrites its own source, which was copied to chi before. Sources of later
    // batches are still untouched.
    for (int n = begin; n < end; ++n) FermToProp(psi[n - begin], quarkOf(n), n % each / half, n % half);
  }

  // P (1 + gamma_5) P = P, and 1 + gamma_5 takes the columns that were solved.
  for (BoundaryQuark* quark : {&first, &second}) {
    // The columns of spins 2 and 3 still hold sources at this point. The factor 1 + gamma_5 drops
    // them, and P then fills all four spins from the two that were solved.
    const SpinMatrix completion = quark->P + Gamma(15) * quark->P;
    quark->H = quark->H * completion;
  }
  return iterations;
}

struct CurrentCorrelators
{
  Slices fP, fA; // Re tr[H^+ S] and -Re tr[H^+ gamma_j S]
};

// Holds both quarks and what was measured from them. It keeps references to the solver, the phases
// and the links, which must outlive it.
class Functional
{
public:
  Functional(const SystemSolver<LatticeFermion>& qprop, const SchrFermBC& bc, const GaugeField& u, const SftMom& phases)
      : qprop(qprop), phases(phases), U(u[j]), t_lo(bc.getDecayMin()), t_hi(bc.getDecayMax())
  {
    if (t_hi <= t_lo)
      abortRun("sfpcac: no slice is left between the boundaries of direction " + std::to_string(j) + " with extent " +
               std::to_string(Lt));
    // The source on slice t_lo + 1 needs the link that leads there from t_lo, hence the shift; the
    // one on t_hi uses the link that starts on its own slice.
    const LatticeColorMatrix U_behind = shift(U, BACKWARD, j);
    backward.H[slice(t_hi)] = backward.P * U;
    forward.H[slice(t_lo + 1)] = forward.P * adj(U_behind);
    ncg_had = solve(qprop, backward, forward);
    // Taken before joinBoundaries can change Hb: writePCAC and the disconnected parts of writeZA
    // need the quark from above as it was solved.
    fromAbove = correlators(Hb);
    fromBelow = correlators(Hf);
  }

  // The correlators from above are mirrored in time, so that both directions count slices from the
  // lower end: with Lt = 8, slice 0 takes the value of slice 7. The axial one also changes sign
  // under the reflection.
  void writePCAC(XMLWriter& xml) const
  {
    CurrentCorrelators reflected = fromAbove;
    for (int t = 0; t < Lt; ++t) {
      reflected.fP[t] = fromAbove.fP[Lt - 1 - t];
      reflected.fA[t] = -fromAbove.fA[Lt - 1 - t];
    }
    push(xml, "PCAC_measurements");
    for (const int direction : {-1, 1}) {
      const auto& [fP, fA] = direction < 0 ? reflected : fromBelow;
      push(xml, "elem");
      write(xml, "direction", direction);
      write(xml, "pseudo_prop", fP);
      write(xml, "axial_prop", fA);
      pop(xml);
    }
    pop(xml);
  }

  // From here on Hb goes on from the upper boundary to the lower one, as the two writers below need it.
  void joinBoundaries()
  {
    // Carries the quark from below across the link at t_hi and sums it over the wall. The product
    // with K then ties Hb to that wall, so a second call would apply the factor twice.
    const Propagator wall = sum(adj(U) * Hf, slice(t_hi));
    const Propagator K = 2 * norm * (forward.P * wall), gamma5K = Gamma(15) * K;
    f_1 = 0.5 * localNorm2(K);
    Hb = Hb * gamma5K;
  }

  void writeZV(XMLWriter& xml) const
  {
    push(xml, "ZV_measurements");
    write(xml, "f_1", f_1);
    write(xml, "vector_corr", closed(15, Gamma(1 << j) * Hf));
    pop(xml);
  }

  // Needs x0 + 1 and y0 - 1 to be slices of the lattice, and the joined Hb. It costs two more
  // calls of solve, one for each kind of insertion.
  void writeZA(XMLWriter& xml, int x0, int y0)
  {
    // The quark from below passes the axial current (A) or the density's difference (P), at x0 or at y0.
    const auto [Ax, Ay] = afterInsertion(
        x0, y0, [&](LatticePropagator& chi, int t) { chi[slice(t)] = Gamma(1 << j) * (Gamma(15) * Hf); });
    // The difference of the density over two slices is put into one source, so that a single solve
    // gives it.
    const auto [Px, Py] = afterInsertion(x0, y0, [&](LatticePropagator& chi, int t) {
      chi[slice(t + 1)] = Gamma(15) * Hf;
      chi[slice(t - 1)] = -(Gamma(15) * Hf);
    });
    const auto& [fPb, fAb] = fromAbove;
    const auto& [fPf, fAf] = fromBelow;
    const auto disconnected = [&](auto above, auto below) -> Real {
      return above(y0) * below(x0) - above(x0) * below(y0);
    };
    const auto value = [](const Slices& f) { return [&f](int t) { return f[t]; }; };
    const auto slope = [](const Slices& f) { return [&f](int t) -> Real { return 0.5 * difference(f, t); }; };

    push(xml, "ZA_measurements");
    write(xml, "f_1", f_1);
    write(xml, "f_AA", Real(Ay.fA[x0] - Ax.fA[y0]));
    // Each P is a difference over two slices and brings a factor 0.5: one P here, two in f_PP with
    // 0.25. The insertions at x0 and at y0 enter with opposite signs throughout.
    write(xml, "f_AP_PA", Real(0.5 * (difference(Ay.fP, x0) - difference(Ax.fP, y0) - Px.fA[y0] + Py.fA[x0])));
    write(xml, "f_PP", Real(0.25 * (difference(Py.fP, x0) - difference(Px.fP, y0))));
    write(xml, "fd_AA", disconnected(value(fAb), value(fAf)));
    write(xml, "fd_AP_PA", Real(disconnected(slope(fPb), value(fAf)) + disconnected(value(fAb), slope(fPf))));
    write(xml, "fd_PP", disconnected(slope(fPb), slope(fPf)));
    pop(xml);
  }

  int iterations() const { return ncg_had; }

private:
  const UnorderedSubset& slice(int t) const { return phases.sliceSet()[t]; }
  SpinMatrix projector(double sign) const { return 0.5 * (SpinMatrix(1.0) + Gamma(1 << j) * SpinMatrix(sign)); }

  Slices normalized(Slices f) const
  {
    for (Real& x : f) x *= norm;
    return f;
  }

  CurrentCorrelators correlators(const LatticePropagator& H) const
  {
    Slices fP, fA;
    SFcurcor(H, fP, fA, phases);
    return {normalized(fP), normalized(fA)};
  }

  // Re tr[Hb^+ Gamma(n) S], the mean of every slice.
  Slices closed(int n, const LatticePropagator& S) const
  {
    return normalized(sumMulti(localInnerProductReal(Hb, Gamma(n) * S), phases.sliceSet()));
  }

  // Returns the correlators with the insertion at x0 first, then those at y0. The insertions
  // multiply Hf from the left, which preserves H = H P, so solve may complete the columns with
  // forward.P.
  template <class Insertion> std::array<CurrentCorrelators, 2> afterInsertion(int x0, int y0, Insertion insert)
  {
    BoundaryQuark late(forward.P), early(forward.P);
    insert(late.H, x0);
    insert(early.H, y0);
    ncg_had += solve(qprop, late, early);
    return {{{closed(0, late.H), closed(1 << j, -late.H)}, {closed(0, early.H), closed(1 << j, -early.H)}}};
  }

  const SystemSolver<LatticeFermion>& qprop;
  const SftMom& phases;
  // Members are initialised in the order of their declaration: j needs phases above it, while U
  // and the projectors below need j.
  const int j = phases.decayDir(), Lt = phases.numSlices();
  // Turns a sum over a slice into its mean: 1/512 for slices of 8 x 8 x 8 sites. Starting from 1.0
  // keeps the division out of integers.
  const double norm = 1.0 / Layout::vol() * Lt;
  const LatticeColorMatrix& U;
  const int t_lo, t_hi;

  BoundaryQuark backward{projector(-1)}, forward{projector(+1)};
  // Aliases into this object's own quarks; those of a copied Functional would still refer to the
  // original.
  LatticePropagator &Hb = backward.H, &Hf = forward.H;
  CurrentCorrelators fromAbove, fromBelow; // by slice of the lattice
  Real f_1;
  int ncg_had;
};
} // namespace

void SFpcac(Handle<SystemSolver<LatticeFermion>> qprop, Handle<FermState<LatticeFermion>> state, const SftMom& phases,
            bool ZVfactP, bool ZAfactP, int x0, int y0, XMLWriter& xml, const std::string& xml_group)
{
  const auto& bc = dynamic_cast<const SchrFermBC&>(state->getBC());
  push(xml, xml_group);

  const std::string slices = "x0,y0=" + std::to_string(x0) + " " + std::to_string(y0);
  if (ZAfactP && x0 <= y0) abortRun("sfpcac: Z_A computation requires x0 > y0: " + slices);
  // For 16 slices the last valid x0 is 14, as the differences around x0 read slice 15.
  if (const int last = phases.numSlices() - 2; ZAfactP && (y0 < 1 || x0 > last))
    abortRun("sfpcac: Z_A computation requires 1 <= y0 < x0 <= " + std::to_string(last) + ": " + slices);
  if (phases.decayDir() != bc.getDir())
    abortRun("sfpcac: decay_dir is " + std::to_string(phases.decayDir()) + " but that of the boundary condition is " +
             std::to_string(bc.getDir()));

  Functional functional(*qprop, bc, state->getLinks(), phases);
  functional.writePCAC(xml);
  if (ZVfactP || ZAfactP) functional.joinBoundaries();
  if (ZVfactP) functional.writeZV(xml);
  if (ZAfactP) functional.writeZA(xml, x0, y0);

  push(xml, "Relaxation_Iterations");
  write(xml, "ncg_had", functional.iterations());
  pop(xml);
  pop(xml);
}
} // namespace Kestrel
