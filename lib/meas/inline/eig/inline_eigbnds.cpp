/*
 * Finds both ends of the spectrum of M^dag M with a solver for lowest eigenvalues, applied first
 * to the operator and then to its negative. The constructor builds the fermion action once. Each
 * call of func then makes a state from the named gauge field, chooses the four- or
 * five-dimensional operator, and passes it with its negative to bounds, which runs both searches
 * and writes the XML.
 */
#include "meas/inline/eig/inline_eigbnds.h"

#include "actions/ferm/linop/lopscl.h"
#include "actions/ferm/linop/mdagm_linop.h"
#include "fermact5d.h"
#include "meas/eig/eig_spec.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
namespace {
struct InlineEigBndsMdagMParams : InlineParams
{
  GroupXML_t fermact;
  bool usePV = false; // five-dimensional actions: the Pauli-Villars operator in place of M
  // The structured binding in bounds unpacks these fields by position, so their order and number
  // must match the list there. Swapping two fields of the same type, such as RsdR and RsdA, would
  // still compile.
  struct RitzParams_t
  {
    Real RsdR, RsdA, RsdZero;
    bool ProjApsiP;
    int Nmin, MaxCG, Nrenorm;

    void members(Members& m)
    {
      m.required("RsdR", RsdR);
      m.required("RsdA", RsdA);
      m.required("RsdZero", RsdZero);
      m.required("ProjApsiP", ProjApsiP);
      m.required("Nmin", Nmin);
      m.required("MaxCG", MaxCG);
      m.required("Nrenorm", Nrenorm);
      if (Nrenorm < 1) throw std::string("Nrenorm must be at least 1");
    }
  } ritz{};
  std::string gauge_id;

  void members(Members& m)
  {
    m.required("Frequency", frequency);
    m.single("usePV", usePV);
    m.kind("FermionAction", "FermAct", fermact);
    m.required("Ritz", ritz);
    m.group("NamedObject", [&] { m.required("gauge_id", gauge_id); });
  }
};

// How a vector is spread over the fifth dimension, whole and by chirality.
void writeProfiles(XMLWriter& xml_out, ConstSlices psi, const OrderedSubset& s)
{
  const auto profile = [&](const char* name, auto part) {
    multi1d<Real> weight(psi.size());
    // Each entry is the squared norm of one slice of the fifth dimension, summed over the sites of
    // s only.
    for (int n = 0; n < weight.size(); ++n) weight[n] = norm2(part(psi[n]), s);
    write(xml_out, name, weight);
  };
  profile("EigenVectorProfile", std::identity());
  profile("EigenVectorProfilePlus", [](const LatticeFermion& x) -> LatticeFermion { return chiralProjectPlus(x); });
  profile("EigenVectorProfileMinus", [](const LatticeFermion& x) -> LatticeFermion { return chiralProjectMinus(x); });
}

class InlineEigBndsMdagM : public InlineMeasurement<InlineEigBndsMdagMParams>
{
public:
  static constexpr MeasurementKind kind{
      .name = "EIGBNDSMDAGM", .group = "EigBndsMdagM", .closing = MeasurementKind::SILENT};

  InlineEigBndsMdagM(const MeasurementKind& kind, const InlineEigBndsMdagMParams& params)
      : InlineMeasurement(kind, params)
  {
    // Building the action here makes a bad action group end the run when the measurement is
    // created, not at its first update.
    try {
      action = Handle<FermionAction<LatticeFermion>>(createFromGroup<FermionActionFactory>(params.fermact));
    } catch (const std::string& e) {
      abortRun("InlineEigBndsMdagM: caught exception constructing fermact: " + e);
    }
  }

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    // The lookup is wrapped in a function so that it runs when guard calls it. The spelled-out
    // reference type matters: with a deduced type the lambda would return a copy of the whole
    // gauge field.
    const auto gauge = [&]() -> const GaugeField& {
      return TheNamedObjMap::Instance().getData<GaugeField>(params.gauge_id);
    };
    const Handle<FermState<LatticeFermion>> state(
        action->createState(guard(": error message: ", gauge, ": cast error")));

    // A pointer cast gives null for the wrong family, so the chain tries four dimensions, then
    // five, and fails if neither fits. usePV has no effect in the four-dimensional branch.
    if (const auto* S4 = dynamic_cast<const FermAct4D<LatticeFermion>*>(&*action)) {
      const Handle<LinearOperator<LatticeFermion>> MdagM(S4->lMdagM(state));
      bounds(*MdagM, lopscl<LatticeFermion, Real>(MdagM, -1), 1, update_no, xml_out);
    } else if (const auto* S5 = dynamic_cast<const FermAct5D<LatticeFermion>*>(&*action)) {
      using Operator = Handle<LinearOperatorArray<LatticeFermion>>;
      // The two branches yield different pointer types, so each is wrapped in Operator to give the
      // conditional one type.
      const Operator MdagM = params.usePV ? Operator(new MdagMLinOpArray<LatticeFermion>(S5->linOpPV(state)))
                                          : Operator(S5->lMdagM(state));
      bounds(*MdagM, lopsclArray<LatticeFermion, Real>(MdagM, -1), MdagM->size(), update_no, xml_out);
    } else
      fail(": no suitable cast found");
  }

  void bounds(EigenOperator MdagM, EigenOperator minusMdagM, int N5, unsigned long update_no, XMLWriter& xml_out) const
  {
    WrenIO::cout << (MdagM.isArray() ? "5D" : "4D") << " eig bnds" << std::endl;
    pushGroup(xml_out, update_no);
    write(xml_out, "Input", params);

    // One vector of N5 slices, used by both searches. In four dimensions N5 is 1.
    multi2d<LatticeFermion> psi(1, N5);
    const auto lowest = [&](EigenOperator A, const char* end, const char* group) {
      WrenIO::cout << "Look for " << end << " ev" << std::endl;
      // Each search starts from fresh noise. Otherwise the second would start at the eigenvector
      // just found for the other end, where the gradient nearly vanishes and the wanted mode is
      // hardly present.
      for (LatticeFermion& slice : psi) gaussian(slice);
      const auto& [RsdR, RsdA, RsdZero, ProjApsiP, Nmin, MaxCG, Nrenorm] = params.ritz;
      multi1d<Real> lambda(1);
      int n_cg;
      push(xml_out, group);
      EigSpecRitzCG(A, lambda, psi, 1, Nrenorm, Nmin, MaxCG, RsdR, RsdA, RsdZero, ProjApsiP, n_cg, xml_out);
      pop(xml_out);
    };
    lowest(MdagM, "lowest", "LowestEv");
    // The profiles belong to the lowest mode, so they must be written before the next search
    // overwrites psi.
    if (MdagM.isArray()) writeProfiles(xml_out, psi, MdagM.subset());
    // If M^dag M has eigenvalues from 0.01 to 25, its negative has them from -25 to -0.01. The
    // lowest of these, -25, marks the upper end of the original spectrum.
    lowest(minusMdagM, "highest", "HighestEv");
    pop(xml_out);
  }

  Handle<FermionAction<LatticeFermion>> action;
};
} // namespace

const std::string InlineEigBndsMdagMEnv::name = InlineEigBndsMdagM::kind.name;
bool InlineEigBndsMdagMEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineEigBndsMdagM>});
}
} // namespace Kestrel
