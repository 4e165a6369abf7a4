#include "unprec_ovlap_contfrac5d_fermact_array_w.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/linop/mdagm_linop.h"
#include "actions/ferm/qprop/overlap5d_qprop.h"
#include "aux_fermact.h"
#include "registration.h"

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
    approximation = SignApproximationParams(xml, path);
  } catch (const std::string& e) {
    abortRun("Caught Exception reading unprec ContFrac Fermact params: " + e);
  }
}

void Params::writeElements(XMLWriter& xml) const
{
  xml << AuxFermAct;
  write(xml, "Mass", Mass);
  write(xml, "RatPolyDeg", RatPolyDeg);
  write(xml, "ApproximationType", approximation.type);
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

template <class... Arguments> OverlapConnectState* Action::newState(const GaugeField& u, Arguments&&... arguments) const
{
  try {
    return new OverlapConnectState(creator->getFermBC(), u, arguments...);
  } catch (const std::string& e) {
    abortRun("Caught Exception: " + e);
  }
}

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
  return newState(u, info, *hermitianKernel(u));
}
OverlapConnectState* Action::createState(const GaugeField& u, XMLReader& xml, const std::string& path) const
{
  return newState(u, xml, path, *hermitianKernel(u));
}

ContinuedFraction Action::init(const OverlapConnectState& state) const
{
  const int numLowModes = state.getLambdaLo().size();
  Overlap5DParams used = params;
  if (numLowModes > 0) {
    used.approximation.ApproxMin = state.getApproxMin();
    used.approximation.ApproxMax = state.getApproxMax();
  }
  return continuedFraction(used, [&](const ContinuedFraction& cf) {
    WrenIO::cout << "UnprecOvlapContfrac5d: \n  Degree=" << params.RatPolyDeg << "  N5=" << N5 << " scale=" << cf.scale
                 << "  Nwils = " << numLowModes << " Mass=" << params.Mass << std::endl;
  });
}

KernelContinuedFraction Action::operatorParts(State state, const std::string& caller, const std::string& wanted) const
{
  const auto* const overlap = dynamic_cast<const OverlapConnectState*>(&*state);
  if (!overlap)
    abortRun("UnprecOvlapContFrac5DFermActArray::" + caller + "(): Couldnt cast FermState<T,P,Q>  to " + wanted + "  ");
  const ContinuedFraction cf = init(*overlap);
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
  return new MdagMLinOpArray<T>(lnonHermLinOp(state));
}

SystemSolver<T>* Action::qprop(State state, const GroupXML_t& invParam) const
{
  return new OvUnprecCF5DQprop(linOp(state), params.Mass, invParam);
}

namespace UnprecOvlapContFrac5DFermActArrayEnv {
const std::string name = "UNPRECONDITIONED_OVERLAP_CONTINUED_FRACTION_5D";

template <class Product> Product* create(XMLReader& xml, const std::string& path)
{
  const auto fbc = WilsonTypeFermBCEnv::reader(xml, path);
  return new Action(fbc, Params(xml, path));
}

bool registerAll()
{
  return registerKind<FermionActionFactory, create<FermionAction<T>>>(name) &
         registerKind<WilsonTypeFermAct5DFactory, create<WilsonTypeFermAct5D<T>>>(name);
}
} // namespace UnprecOvlapContFrac5DFermActArrayEnv
} // namespace Kestrel
