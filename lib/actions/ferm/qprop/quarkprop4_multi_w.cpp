/*
 * Computes overlap propagators for a list of masses with one multi-shift solve a column.
 * multiQuarkProp4_m takes each colour and spin of the source, scales it to norm 1, has multiQprop
 * solve for it at all masses, then undoes the scale and stores the columns. multiQprop applies
 * only the massless operator: a shift stands for each mass, and the wanted solution is rebuilt
 * afterwards from the shifted one.
 */
#include "actions/ferm/qprop/quarkprop4_multi_w.h"

#include "actions/ferm/invert/minvcg.h"
#include "actions/ferm/invert/syssolver_cg_params.h"
#include "actions/ferm/linop/lopscl.h"
#include "actions/ferm/linop/mdagm_linop.h"
#include "actions/ferm/qprop/quarkprop4.h"
#include "util/ferm/transf.h"

namespace Kestrel {
// At m = 1 or -1 the factor 1 - m^2 is zero, and multiQprop divides by it both in the shift and in
// the final scale.
void requireShiftableMasses(const multi1d<Real>& masses)
{
  for (const Real& m : masses)
    if (std::abs(toDouble(m)) == 1) abortRun("MultiMasses must not hold 1 or -1");
}

// D(m) = (1 - m) D(0) + m, and so D(m)^dag D(m) = (1 - m^2) / 4 (4 D(0)^dag D(0) + shift).
void OverlapFermActBase::multiQprop(multi1d<LatticeFermion>& psi, const multi1d<Real>& masses, State state,
                                    const LatticeFermion& chi, const GroupXML_t& invParam, int n_soln,
                                    int& n_count) const
{
  // The formula above builds on D(0), so the action itself must be massless; the masses come in
  // later as shifts and factors.
  if (toDouble(getQuarkMass()) != 0) Wren_error_exit("Multi Mass Qprop only works if action has mass = 0 (strictly)");
  std::istringstream text(invParam.xml);
  XMLReader xml(text);
  const MultiSysSolverCGParams cg(xml, invParam.path);
  if (n_soln < 1 || n_soln > 4) Wren_error_exit("solution type incorrect");
  requireShiftableMasses(masses);
  const int N = masses.size();
  // n_soln 3 gives two solutions a mass: the one with D^-1 goes to psi[i], the one with D^-dag to
  // psi[N + i].
  if (psi.size() < (n_soln == 3 ? 2 * N : N)) abortRun("multiQprop: too few fields for the solutions");

  multi1d<Real> shifts(N);
  // shift = 4 m^2 / (1 - m^2): 4 / 0.75 * 0.25 = 1.33 for m = 0.5, and 0 for m = 0.
  for (int i = 0; i < N; ++i) shifts[i] = 4 / (1 - toDouble(masses[i] * masses[i])) * toDouble(masses[i] * masses[i]);

  const Handle<Operator> D(linOp(state));
  const Chirality chirality = isChiralVector(chi);
  // D^dag D does not mix chiralities, so a source of a single chirality can use the operator for
  // that chirality.
  Operator* DdagD = chirality != CH_NONE && isChiral() ? lMdagM(state, chirality)
                                                       : static_cast<Operator*>(new MdagMLinOp<LatticeFermion>(D));
  n_count = 0;
  MInvCG(lopscl<LatticeFermion, Real>(DdagD, 4), chi, psi, shifts, cg.RsdCG, cg.MaxCG, n_count);
  // A solve that uses up MaxCG iterations counts as failed, even if the last one reached the
  // residual.
  if (n_count == cg.MaxCG) Wren_error_exit("no convergence in the inverter");

  for (int i = 0; i < N; ++i) {
    const double m = toDouble(masses[i]);
    // Turns the inverse of 4 D(0)^dag D(0) + shift into that of D(m)^dag D(m); the factor is 5.33
    // for m = 0.5. For n_soln 4 this is already the result.
    psi[i] *= 4 / (1 - m * m);
    // D(0) + m / (1 - m) = D(m) / (1 - m), and likewise for D^dag. With psi = (D^dag D)^-1 chi,
    // MINUS therefore gives (D^-1 chi - chi) / (1 - m), and PLUS the same with D^-dag.
    const auto propagator = [&](PlusMinus isign) -> LatticeFermion {
      LatticeFermion Dpsi;
      (*D)(Dpsi, psi[i], isign);
      return Dpsi + 1 / (1 - m) * (m * psi[i] - chi);
    };
    // This must come before the next line, which overwrites the psi[i] that both calls read.
    if (n_soln == 3) psi[N + i] = propagator(PLUS);
    if (n_soln != 4) psi[i] = propagator(n_soln == 2 ? PLUS : MINUS);
  }
}

void OverlapFermActBase::multiQuarkProp(multi1d<LatticePropagator>& q_sol, XMLWriter& xml_out,
                                        const LatticePropagator& q_src, State state, const multi1d<Real>& masses,
                                        const GroupXML_t& invParam, int n_soln, int& ncg_had) const
{
  multiQuarkProp4_m(q_sol, xml_out, q_src, *this, state, masses, invParam, n_soln, ncg_had);
}

void multiQuarkProp4_m(multi1d<LatticePropagator>& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src,
                       const OverlapFermActBase& S_f, OverlapFermActBase::State state, const multi1d<Real>& masses,
                       const GroupXML_t& invParam, int n_soln, int& ncg_had)
{
  if (n_soln == 3) abortRun("multiQuarkProp4_m: n_soln 3 needs two propagators a mass");
  push(xml_out, "multiQuarkProp4");
  q_sol.resize(masses.size());
  ncg_had = 0;

  multi1d<LatticeFermion> psi(masses.size());
  LatticeFermion chi;
  for (int color = 0; color < Nc; ++color)
    for (int spin = 0; spin < Ns; ++spin) {
      PropToFerm(q_src, chi, color, spin);
      const double fact = normalizeSource(chi);

      int n_count;
      S_f.multiQprop(psi, masses, state, chi, invParam, n_soln, n_count);
      // multiQprop restarts its count for each column, and one count covers all masses.
      ncg_had += n_count;
      push(xml_out, "Qprop");
      write(xml_out, "n_count", n_count);
      pop(xml_out);

      for (int i = 0; i < masses.size(); ++i) {
        // The solve is linear, so the scale can be undone on the solution: a source of norm 4 has
        // fact 0.25, and psi is multiplied by 4.
        psi[i] *= 1 / fact;
        FermToProp(psi[i], q_sol[i], color, spin);
      }
    }
  pop(xml_out);
}
} // namespace Kestrel
