/*
 * Computes domain-wall propagators one source column at a time and writes the correlators that
 * need the fifth dimension. Both entry points run solveColumns, which puts a column on the walls,
 * solves, and stores the quark on the walls and at the midpoint; they differ in the two callbacks
 * they pass. The Shamir version gathers the bulk norm and the axial correlators from each
 * solution, while the nef version multiplies the source by Dminus beforehand. Correlators then
 * sums over time slices and writes into the XML group that is open at that moment.
 */
#include "dwf_quarkprop4_w.h"

#include "actions/ferm/linop/dwffld_w.h"
#include "dwf_ward_identity_w.h"
#include "io/decay_axis.h"
#include "quarkprop4.h"
#include "util/ferm/transf.h"
#include "util/ft/sftmom.h"

namespace Kestrel {
namespace {
using Field5 = multi1d<LatticeFermion>;

// Writes correlators in the time from the source on.
class Correlators
{
public:
  // Members are initialised in the order of their declaration, which matters here: Lt needs
  // slices, and t_src needs Lt. The source time is brought into 0 to Lt - 1, negative values too:
  // with Lt = 32, -3 gives (-3 + 32) % 32 = 29.
  Correlators(XMLWriter& xml, int t_src, int j_decay)
      : xml(xml), slices(0, false, j_decay), j_decay(j_decay), Lt(slices.numSubsets()), t_src((t_src % Lt + Lt) % Lt)
  {
  }

  void writeDirection() const
  {
    push(xml, "time_direction");
    write(xml, "t_dir", j_decay);
    pop(xml);
  }
  void writeCorrelator(const std::string& name, const LatticeReal& density) const
  {
    const auto corr = sumMulti(density, slices.sliceSet());
    multi1d<Real> mesprop(Lt);
    // Entry 0 is the source's own slice, and later entries wrap round the lattice: with Lt = 32
    // and t_src = 29, t = 5 reads slice 2.
    for (int t = 0; t < Lt; ++t) mesprop[t] = corr[(t + t_src) % Lt];
    push(xml, name);
    write(xml, "mesprop", mesprop);
    pop(xml);
  }
  void writePseudoscalars(const LatticePropagator& q_mp, const LatticePropagator& q) const
  {
    writeCorrelator("DWF_MidPoint_Pseudo", localNorm2(q_mp));
    writeCorrelator("DWF_Psuedo_Pseudo", localNorm2(q));
  }

private:
  XMLWriter& xml;
  const SftMom slices;
  const int j_decay, Lt, t_src;
};

// The quark on the walls and at the midpoint, for every colour and spin of the source; returns the iterations.
// prepare(chi, fact) may change the source, which holds a column times fact on its walls; use(psi) sees each solution.
template <class Prepare, class Use>
int solveColumns(LatticePropagator& q, LatticePropagator& q_mp, XMLWriter& xml_out, const LatticePropagator& q_src,
                 const SystemSolverArray<LatticeFermion>& solver, const char* name, Prepare prepare, Use use)
{
  const int N5 = solver.size();
  Field5 psi(N5), chi(N5);
  // Cleared once for all columns, since each pass overwrites the two wall slices; a prepare that
  // wrote to an inner slice would leak into the next column.
  chi = zero;
  LatticeFermion eta;
  int iterations = 0;
  for (int color = 0; color < Nc; ++color)
    for (int spin = 0; spin < Ns; ++spin) {
      WrenIO::cout << name << ":: doing color  : " << color << " and spin : " << spin << std::endl;
      PropToFerm(q_src, eta, color, spin);
      const double fact = normalizeSource(eta);
      chi[0] = chiralProjectPlus(eta);
      chi[N5 - 1] = chiralProjectMinus(eta);
      prepare(chi, fact);

      psi = zero;
      const SystemSolverResults_t result = solver(psi, chi);
      writeSolve(xml_out, color, spin, result);
      iterations += result.n_count;

      // Undoes normalizeSource, so that the stored columns and what use sees belong to the
      // original source. The resid written above is that of the normalised one.
      for (LatticeFermion& slice : psi) slice *= 1 / fact;
      FermToProp(quarkAt(psi, 0), q, color, spin);
      FermToProp(quarkAt(psi, N5 / 2), q_mp, color, spin);
      use(psi);
    }
  return iterations;
}
} // namespace

// All that is measured is a sum over the columns, so that no five-dimensional propagator is held.
void dwf_quarkProp4(LatticePropagator& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src, int t_src,
                    int j_decay, Handle<SystemSolverArray<LatticeFermion>> qprop,
                    Handle<FermState<LatticeFermion>> state, const Real& m_q, int& ncg_had)
{
  WrenIO::cout << "entering DWF_QuarkProp4" << std::endl;
  try {
    checkedDecayDir(j_decay); // the currents point along it
  } catch (const std::string& e) {
    abortRun("DWF_QuarkProp4: " + e);
  }
  const Correlators correlators(xml_out, t_src, j_decay);
  push(xml_out, "DWF_QuarkProp4");

  const int N5 = qprop->size();
  multi1d<Real> bulk_norm2(N5 / 2);
  multi1d<LatticeComplex> A(Nd);
  bulk_norm2 = zero;
  A = zero;
  // Runs once a column, so both sums add up to those of the whole propagator. With N5 = 16, s = 0
  // pairs slices 0 and 15, the walls, and s = 7 pairs 7 and 8.
  const auto measure = [&](const Field5& psi) {
    for (int s = 0; s < N5 / 2; ++s)
      bulk_norm2[s] += norm2(chiralProjectMinus(psi[s]) + chiralProjectPlus(psi[N5 - 1 - s]));
    // A temporary is needed because dwf_conserved_axial_ps_corr resets its result.
    LatticeComplex corr;
    for (int mu = 0; mu < Nd; ++mu) {
      dwf_conserved_axial_ps_corr(corr, state->getLinks(), psi, mu);
      A[mu] += corr;
    }
  };
  const auto asItIs = [](Field5&, double) {};
  LatticePropagator q_mp;
  ncg_had = solveColumns(q_sol, q_mp, xml_out, q_src, *qprop, "dwf_quarkProp", asItIs, measure);

  write(xml_out, "bulk_norm2", bulk_norm2);
  correlators.writeDirection();
  // All Nd directions were summed because the Ward identity needs the divergence; the XML gets the
  // one along j_decay.
  correlators.writeCorrelator("DWF_ConservedAxial", real(A[j_decay]));
  correlators.writeCorrelator("DWF_LocalAxial", -real(localInnerProduct(q_sol, Gamma(1 << j_decay) * q_sol)));
  correlators.writePseudoscalars(q_mp, q_sol);
  pop(xml_out);

  check_dwf_ward_identity(A, q_src, q_sol, q_mp, m_q, j_decay);
  WrenIO::cout << "exiting DWF_QuarkProp4" << std::endl;
}

template <class Base, class LinOp>
void nef_quarkProp4(LatticePropagator& q_sol, XMLWriter& xml_out, const LatticePropagator& q_src, int t_src,
                    int j_decay, const DWFermActBase<Base, LinOp>& action, Handle<FermState<LatticeFermion>> state,
                    const GroupXML_t& invParam, int& ncg_had)
{
  const Correlators correlators(xml_out, t_src, j_decay);
  push(xml_out, "DWF_QuarkProp4");
  const Handle<SystemSolverArray<LatticeFermion>> qprop(action.qpropT(state, invParam));
  const Handle<LinOp> M(action.linOp(state));

  const auto applyDminus = [&](Field5& chi, double fact) {
    WrenIO::cout << "Normalization Factor: " << fact << std::endl;
    WrenIO::cout << "N5=" << chi.size() << std::endl;
    // The source is zero off the walls, so two slices suffice. The copy keeps the input apart from
    // the output, which is the same slice.
    for (const int s : {0, chi.size() - 1}) M->Dminus(chi[s], LatticeFermion(chi[s]), PLUS, s);
  };
  LatticePropagator q_mp;
  ncg_had = solveColumns(q_sol, q_mp, xml_out, q_src, *qprop, "nef_quarkProp", applyDminus, [](const Field5&) {});

  correlators.writeDirection();
  correlators.writePseudoscalars(q_mp, q_sol);
  pop(xml_out);
}

// The template's body is in a source file, so a pair of base and operator that callers use needs
// its instance here.
#define INSTANTIATE(Base, LinOp)                                                                                       \
  template void nef_quarkProp4(LatticePropagator&, XMLWriter&, const LatticePropagator&, int, int,                     \
                               const DWFermActBase<Base<LatticeFermion>, LinOp>&, Handle<FermState<LatticeFermion>>,   \
                               const GroupXML_t&, int&);
INSTANTIATE(UnprecWilsonTypeFermAct5D, UnprecDWLikeLinOpBaseArray)
INSTANTIATE(EvenOddPrecConstDetWilsonTypeFermAct5D, EvenOddPrecDWLikeLinOpBaseArray)
#undef INSTANTIATE
} // namespace Kestrel
