/*
 * Solves a fermion action for a source that is a single fermion field. The base class
 * SolveForSource holds the parameters and calls solve, which builds the action, its state on the
 * gauge field and a solver in that order, and returns the iteration count.
 */
#include "meas/inline/hadron/inline_propagator_ferm_w.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "fermact.h"
#include "meas/inline/hadron/propagator.h"

namespace Kestrel {
namespace {
class InlinePropagatorFerm : public SolveForSource<LatticeFermion>
{
public:
  static constexpr MeasurementKind kind{.name = "PROPAGATOR_FERM",
                                        .group = "propagator",
                                        .readError = "InlinePropagatorFermParams: Caught Exception reading XML: "};
  using SolveForSource::SolveForSource;

private:
  int solve(LatticeFermion& solution, XMLWriter&, const LatticeFermion& source, const GaugeField& u) override
  {
    const Handle<FermionAction<LatticeFermion>> S_f(createFromGroup<FermionActionFactory>(params.param.fermact));
    const auto state = createState(*S_f, u, params.stateInfo);
    // Made from S_f and state, which are declared earlier and so outlive it.
    const Handle<SystemSolver<LatticeFermion>> qprop(S_f->qprop(state, params.param.invParam));
    int ncg_had = 0;
    // Just the solve is timed, as the setup is done by now. The count leaves the lambda through
    // ncg_had.
    timed([&] { ncg_had = (*qprop)(solution, source).n_count; });
    return ncg_had;
  }
};
} // namespace

const std::string InlinePropagatorFermEnv::name = InlinePropagatorFerm::kind.name;
bool InlinePropagatorFermEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {WilsonTypeFermActsEnv::registerAll, registerMeasurement<InlinePropagatorFerm>});
}
} // namespace Kestrel
