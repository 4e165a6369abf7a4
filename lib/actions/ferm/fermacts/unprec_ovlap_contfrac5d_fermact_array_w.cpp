/*
 * Builds five-dimensional continued-fraction overlap operators on the kernel of another action.
 * The constructor makes that kernel from its XML text, and createState() then makes states that
 * can carry low modes of it. Each operator is put together by operatorParts(), which checks the
 * type of the state, computes the fraction for the state's interval and adds the low modes with
 * their signs. An operator therefore depends on both the action's parameters and the state.
 */
#include "unprec_ovlap_contfrac5d_fermact_array_w.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/linop/mdagm_linop.h"
#include "aux_fermact.h"

namespace Kestrel {
namespace {
using T = LatticeFermion;
using Action = UnprecOvlapContFrac5DFermActArray;
using Params = UnprecOvlapContFrac5DFermActParams;
} // namespace

Params::UnprecOvlapContFrac5DFermActParams(XMLReader& xml, const std::string& path)
{
  try {
    XMLReader group(xml, path);
    AuxFermAct = readAuxFermAct(group);
    read(group, "Mass", Mass);
    read(group, "RatPolyDeg", RatPolyDeg);
    readApproximation(group);
  } catch (const std::string& e) {
    abortRun("Caught Exception reading unprec ContFrac Fermact params: " + e);
  }
}

void Params::writeElements(XMLWriter& xml) const
{
  // AuxFermAct already contains its own element tags, so it gets no name here as the other members
  // do.
  xml << AuxFermAct;
  write(xml, "Mass", Mass);
  write(xml, "RatPolyDeg", RatPolyDeg);
  write(xml, "ApproximationType", ApproximationType);
  writeInterval(xml);
}

Action::UnprecOvlapContFrac5DFermActArray(const Handle<FermBC<T>>& fbc, const Params& params)
    : Overlap5DFermAct(Creator(new CreateSimpleFermState<T>(fbc)), params)
{
  using UnprecOvlapContFrac5DFermActArrayEnv::name;
  WrenIO::cout << name << ": entering constructor" << std::endl;
  if (!fbc) abortRun(name + ": error: fbc is null");
  try {
    std::istringstream text(params.AuxFermAct);
    XMLReader xml(text);
    kernel = createAuxFermAct(xml, announceAuxFermAct(xml), name);
  } catch (const std::string& e) {
    abortRun("Caught Exception" + e);
  }
}

// Serves all the createState() overloads: the arguments select the constructor of
// OverlapConnectState, and a string exception from it ends the run. The caller owns the new state.
template <class... Arguments> OverlapConnectState* Action::newState(const GaugeField& u, Arguments&&... arguments) const
{
  try {
    return new OverlapConnectState(creator->getFermBC(), u, arguments...);
  } catch (const std::string& e) {
    abortRun("Caught Exception: " + e);
  }
}

// Makes the kernel's Hermitian operator on u from a state of the action's plain creator, because
// the overlap state is still under construction when this operator is needed.
Handle<LinearOperator<T>> Action::hermitianKernel(const GaugeField& u) const
{
  return Handle<LinearOperator<T>>(kernel->hermitianLinOp(State((*creator)(u))));
}

OverlapConnectState* Action::createState(const GaugeField& u) const { return newState(u); }
OverlapConnectState* Action::createState(const GaugeField& u, const Real& approxMin) const
{
  return newState(u, approxMin);
}
OverlapConnectState* Action::createState(const GaugeField& u, const Real& approxMin, const Real& approxMax) const
{
  return newState(u, approxMin, approxMax);
}
OverlapConnectState* Action::createState(const GaugeField& u, const multi1d<Real>& lambdaLo, const multi1d<T>& evecsLo,
                                         const Real& lambdaHi) const
{
  return newState(u, lambdaLo, evecsLo, lambdaHi);
}
OverlapConnectState* Action::createState(const GaugeField& u, const OverlapStateInfo& info) const
{
  // The Handle is a temporary that lives to the end of this statement, so the operator is there
  // for the whole construction of the state, but this function does not keep it afterwards.
  return newState(u, info, *hermitianKernel(u));
}
OverlapConnectState* Action::createState(const GaugeField& u, XMLReader& xml, const std::string& path) const
{
  return newState(u, xml, path, *hermitianKernel(u));
}

// Low modes get their signs separately, so the approximation has to cover just the rest of the
// spectrum. For ZOLOTAREV with an input interval of 0.1 to 2, epsilon is 0.05; a state with low
// modes and an interval of 0.5 to 2 raises it to 0.25.
ContinuedFraction Action::fraction(const OverlapConnectState& state) const
{
  const int numLowModes = state.getLambdaLo().size();
  // This is a copy of the base part of the parameters. The state's interval must not enter params
  // itself, or it would carry over to later states without low modes.
  Overlap5DParams used = params;
  if (numLowModes > 0) {
    used.ApproxMin = state.getApproxMin();
    used.ApproxMax = state.getApproxMax();
  }
  return continuedFraction(used, [&](const ContinuedFraction& cf) {
    WrenIO::cout << "UnprecOvlapContfrac5d: \n  Degree=" << params.RatPolyDeg << "  N5=" << N5 << " scale=" << cf.scale
                 << "  Nwils = " << numLowModes << " Mass=" << params.Mass << std::endl;
  });
}

void Action::init(Real& scale, multi1d<Real>& alpha, multi1d<Real>& beta, int& numLowModes, multi1d<Real>& lowModeSign,
                  const OverlapConnectState& state) const
{
  fraction(state).copyTo(scale, alpha, beta);
  const std::vector<double> signs = lowModeSigns(state.getLambdaLo());
  numLowModes = signs.size();
  // std::copy does not enlarge its target, so the size has to be set first. Without low modes,
  // numLowModes is 0 and the array is empty.
  lowModeSign.resize(numLowModes);
  std::copy(signs.begin(), signs.end(), lowModeSign.begin());
}

KernelContinuedFraction Action::operatorParts(State state, const std::string& caller, const std::string& wanted) const
{
  // The cast of a pointer gives null for a wrong type, where a cast of a reference would throw, so
  // the message can name the caller.
  const auto* const overlap = dynamic_cast<const OverlapConnectState*>(&*state);
  if (!overlap)
    abortRun("UnprecOvlapContFrac5DFermActArray::" + caller + "(): Couldnt cast FermState<T,P,Q>  to " + wanted + "  ");
  const ContinuedFraction cf = fraction(*overlap);
  // The kernel acts on the overlap state itself, not on a new one, so its operator and the low
  // modes below come from the same state.
  const Handle<DiffLinearOperator<T>> M(kernel->linOp(state));
  return {M, state->getFermBC(), params.Mass, cf, overlap->getEvecsLo(), lowModeSigns(overlap->getLambdaLo())};
}

UnprecOvlapContFrac5DLinOpArray* Action::linOp(State state) const
{
  return new UnprecOvlapContFrac5DLinOpArray(operatorParts(state, "linOp", "OverlapFermState<T,P,Q>"));
}
UnprecOvlapContFrac5DPVLinOpArray* Action::linOpPV(State state) const
{
  return new UnprecOvlapContFrac5DPVLinOpArray(operatorParts(state, "linOpPV", "OverlapFermState<T,P,Q>"));
}
LinearOperatorArray<T>* Action::lnonHermLinOp(State state) const
{
  return new UnprecOvlapContFrac5DNonHermOpArray(operatorParts(state, "lnonHermLinOp", "OverlapConnectState"));
}
LinearOperatorArray<T>* Action::lnonHermMdagM(State state) const
{
  // The state is checked inside lnonHermLinOp(), so the message for a wrong type names that method
  // and not this one.
  return new MdagMLinOpArray<T>(lnonHermLinOp(state));
}

SystemSolver<T>* Action::qprop(State state, const GroupXML_t& invParam) const
{
  // linOp() checks the state, so this too ends the run unless the state is an OverlapConnectState.
  // The mass goes to the solver separately from the operator.
  const Handle A(linOp(state));
  return new OvUnprecCF5DQprop(A, params.Mass, SysSolverCGParams(invParam));
}

// The reader named here makes a boundary condition and not a creator of states, because the
// constructor takes a FermBC and makes its own creator.
DEFINE_FERMACT(UnprecOvlapContFrac5DFermActArray, T, WilsonTypeFermAct5D<T>, createFermAct5D,
               WilsonTypeFermBCEnv::reader, UnprecOvlapContFrac5DFermActParams,
               "UNPRECONDITIONED_OVERLAP_CONTINUED_FRACTION_5D")
} // namespace Kestrel
