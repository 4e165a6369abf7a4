/*
 * Builds the four-dimensional overlap operator and its relatives from a partial-fraction
 * approximation of the sign function. Parameters are read and checked first; the constructor
 * checks them again and makes the kernel action from the stored AuxFermAct text. The operators
 * then take their coefficients from signFunction, which combines the approximation, the low modes
 * held by the state and the kernel operator on that state. An exact and a preconditioning version
 * differ in the degree they use. States have to come from createState or be of the same type,
 * because signFunction casts them.
 */
#include "actions/ferm/fermacts/ovlap_partfrac4d_fermact_w.h"

#include "actions/ferm/fermacts/aux_fermact.h"
#include "actions/ferm/fermacts/zolotarev_coeffs.h"
#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermstates/eigen_state.h"
#include "actions/ferm/invert/syssolver_cg_params.h"
#include "actions/ferm/linop/mdagm_linop.h"
#include "actions/ferm/linop/overlap_linop.h"
#include "io/members.h"

namespace Kestrel {
namespace {
using Params = OvlapPartFrac4DFermActParams;
using Operator = OverlapFermActBase::Operator;

// One list serves reading and writing, so the two cannot drift apart. What must happen on reading
// alone is guarded by m.reading().
void members(Members m, Params& p)
{
  m.required("Mass", p.Mass);
  m.required("RatPolyDeg", p.RatPolyDeg);
  // Sets the default before the optional element is read: with RatPolyDeg 20 and no
  // RatPolyDegPrecond, both are 20. Without the guard, writing would replace the real value by
  // RatPolyDeg.
  if (m.reading()) p.RatPolyDegPrecond = p.RatPolyDeg;
  m.single("RatPolyDegPrecond", p.RatPolyDegPrecond);
  m.group("InnerSolve", [&] {
    m.required("MaxCG", p.MaxCG);
    m.required("RsdCG", p.RsdCG);
    if (m.reading()) checkRsdCG(p.RsdCG);
    m.single("ReorthFreq", p.ReorthFreq);
    m.single("SolverType", p.SolverType);
  });
  m.single("ApproximationType", p.ApproximationType);
  m.required("ApproxMin", p.ApproxMin);
  m.required("ApproxMax", p.ApproxMax);
  m.required("IsChiral", p.IsChiral);
}

// Returns the first broken rule as text, or null if there is none. The XML constructor and the
// action's constructor both use it and differ in how they report the fault.
const char* faultOf(const Params& p)
{
  if (p.RatPolyDeg < 2) return "RatPolyDeg must be at least 2";
  if (p.RatPolyDegPrecond < 2) return "RatPolyDegPrecond must be at least 2";
  if (std::max(p.RatPolyDeg, p.RatPolyDegPrecond) > 65535) // every pole takes fields
    return "RatPolyDeg and RatPolyDegPrecond must be at most 65535";
  if (p.ReorthFreq == 0) return "ReorthFreq must not be 0";
  // The propagator is divided by 1 - Mass.
  if (toDouble(p.Mass) == 1) return "Mass must not be 1";
  if (toDouble(p.Mass) == -1 && p.IsChiral) return "Mass must not be -1 with IsChiral";
  // The negated comparison also rejects NaN. The unscaled tanh form is exempt because signFunction
  // uses scale 1 for it and never divides by ApproxMax.
  if (p.ApproximationType != COEFF_TYPE_TANH_UNSCALED && !(toDouble(p.ApproxMax) > 0))
    return "ApproxMax must be positive";
  return nullptr;
}

bool isOneOf(int value, std::initializer_list<int> known) { return std::ranges::count(known, value) > 0; }

void say(const auto&... words) { (WrenIO::cout << ... << words) << std::endl; }
} // namespace

Params::OvlapPartFrac4DFermActParams(XMLReader& xml, const std::string& path)
{
  try {
    XMLReader group(xml, path);
    AuxFermAct = readAuxFermAct(group);
    members(Members(group), *this);
    // Thrown as a string so that a broken rule ends the run through the same handler as a reading
    // error.
    if (const char* fault = faultOf(*this)) throw std::string(fault);
  } catch (const std::string& e) {
    abortRun("Caught Exception reading Zolo4D Fermact params: " + e);
  }
}

void read(XMLReader& xml, const std::string& path, Params& param) { param = Params(xml, path); }

void write(XMLWriter& xml, const std::string& path, const Params& param)
{
  if (path != ".") push(xml, path);
  xml << param.AuxFermAct;
  // The shared list takes a non-const reference because it can also read, so writing works on a
  // copy.
  Params copy = param;
  members(Members(xml), copy);
  if (path != ".") pop(xml);
}

OvlapPartFrac4DFermAct::OvlapPartFrac4DFermAct(const Handle<FermBC<LatticeFermion>>& fbc, const Params& given)
    : fbc(fbc), creator(new CreateSimpleFermState<LatticeFermion>(fbc)), params(given)
{
  using OvlapPartFrac4DFermActEnv::name;
  say("Constructing OvlapPartFrac4D FermAct from params");
  std::istringstream text(params.AuxFermAct);
  XMLReader xml(text);
  if (!fbc) abortRun(name + ": error: fbc is null");
  // Parameters filled in by code have not passed through the XML constructor, so they are checked
  // here.
  if (const char* fault = faultOf(params)) abortRun(name + ": " + fault); // of parameters that were not read
  // Later code treats each type other than Zolotarev as a tanh form, so an unknown number would go
  // unnoticed after this point.
  if (!isOneOf(params.ApproximationType, {COEFF_TYPE_ZOLOTAREV, COEFF_TYPE_TANH, COEFF_TYPE_TANH_UNSCALED}))
    abortRun("Unknown coefficient type: " + std::to_string(params.ApproximationType));
  if (!isOneOf(params.SolverType, {OVERLAP_INNER_CG_SINGLE_PASS, OVERLAP_INNER_CG_DOUBLE_PASS}))
    abortRun("Unknown inner solver type " + std::to_string(params.SolverType));

  const std::string kind = announceAuxFermAct(xml);
  // The mass of the kernel is taken from the stored AuxFermAct text, not from the parameter list,
  // which has no element for it.
  read(xml, "/AuxFermAct/Mass", params.AuxMass);
  say("AuxFermAct Mass: ", params.AuxMass);
  kernel = createAuxFermAct(xml, kind, name);
}

FermState<LatticeFermion>* OvlapPartFrac4DFermAct::createState(const GaugeField& u) const
{
  return new EigenConnectState(fbc, u);
}

// Unlike the overload above, this one needs the kernel action, as well as the XML. The path is not
// used.
FermState<LatticeFermion>* OvlapPartFrac4DFermAct::createState(const GaugeField& u, XMLReader& xml,
                                                               const std::string&) const
{
  return EigenConnectState::create(fbc, *kernel, u, xml);
}

SignFunction OvlapPartFrac4DFermAct::signFunction(State state, Use use) const
{
  // The cast to a reference throws std::bad_cast for another type of state. The overload that
  // takes a maker turns this into a message.
  const EigenInfo& modes = dynamic_cast<const EigenConnectState&>(*state).lowModes();
  const int numEig = modes.eigenvalues.size(), degree = use == EXACT ? params.RatPolyDeg : params.RatPolyDegPrecond;
  const bool optimal = params.ApproximationType == COEFF_TYPE_ZOLOTAREV;
  const bool unscaled = params.ApproximationType == COEFF_TYPE_TANH_UNSCALED;
  // The scale maps the largest eigenvalue to 1: ApproxMax 2 and ApproxMin 0.1 give scale 0.5 and
  // eps 0.05. The unscaled form keeps H as it is, so eps equals ApproxMin.
  const double scale = unscaled ? 1 : 1 / toDouble(params.ApproxMax), eps = toDouble(params.ApproxMin) * scale;

  say("Initing ", unscaled && use != EXACT ? "Preconditioning " : "", "Linop with ", unscaled ? "Unscaled " : "",
      optimal ? "Zolotarev" : "Higham Rep tanh", " Coefficients");
  say("  MaxCGInner =  ", params.MaxCG, "\n  RsdCGInner =  ", params.RsdCG, "\n  NEigVal    =  ", numEig);
  // The coefficient routines get eps in single precision, while the scale stays in double
  // precision.
  const SignApproximation R = optimal ? zolotarev(float(eps), degree, 0) : higham(float(eps), degree);
  if (!R) abortRun("Failed to get Zolo Coeffs");
  if (use == EXACT) say("Maxerr ", R->max_error);

  // R(scale H) in terms of H
  SignFunction f;
  // R(x) = x (c + sum p / (x^2 - d)) with x = scale H becomes H (c scale + sum (p / scale) / (H^2
  // - d / scale^2)). With scale 0.5, p = 2 and d = -0.5, resP is 4 and rootQ is 2. The constant c
  // is the last entry of pf_coeffs, so the loop over the poles does not reach it.
  f.linearCoeff = R->pf_coeffs.back() * scale;
  for (int i = 0; i < R->n_den_roots; ++i) {
    f.resP.push_back(R->pf_coeffs[i] / scale);
    f.rootQ.push_back(-R->den_roots[i] / (scale * scale));
  }
  f.eigSign = lowModeSigns(modes.eigenvalues);
  f.eigVec = modes.eigenvectors;
  f.SolverType = params.SolverType;
  f.MaxCG = params.MaxCG;
  f.RsdCG = toDouble(params.RsdCG);
  f.ReorthFreq = params.ReorthFreq;
  // The kernel operator is made anew for this state, and the handle keeps it alive inside the
  // returned value.
  f.M = Handle<Operator>(kernel->linOp(state));

  say(use == EXACT ? "PartFracApprox" : "PartFrac Preconditioner", " 4d n=", degree, " scale=", scale,
      " coeff=", f.linearCoeff, " Nwils= ", numEig, " Mass=", params.Mass, " Rsd=", params.RsdCG);
  say("Approximation on [-1,-eps] U [eps,1] with eps = ", eps, "\nMaximum error |R(x) - sqn(x)| <= ", R->max_error);
  say("Coefficients from ", unscaled ? "Unscaled " : "",
      optimal ? "Zolotarev\nApproximation type 0 with R(0) = 0" : "Higham Tanh representation");
  say("Using ", f.SolverType == OVERLAP_INNER_CG_SINGLE_PASS ? "Single" : "Neuberger/Chu Double", " Pass Inner Solver");
  say("Number of poles= ", R->n_den_roots, "\nOverall Factor=  ", f.linearCoeff, "\nNumerator coefficients:");
  for (int i = 0; i < R->n_den_roots; ++i) say("  resP[", i, "]= ", f.resP[i]);
  say("Denominator roots: ");
  for (int i = 0; i < R->n_den_roots; ++i) say("  rootQ[", i, "]= ", f.rootQ[i]);
  if (use != EXACT) say("Leaving Init!");
  return f;
}

// Adds the name of the calling method to the message when the state has the wrong type. Callers of
// the two-argument form let std::bad_cast pass through.
SignFunction OvlapPartFrac4DFermAct::signFunction(State state, Use use, const std::string& maker) const
{
  try {
    return signFunction(state, use);
  } catch (const std::bad_cast&) {
    abortRun("OverlapPartFrac4DFermAct::" + maker + ":  Failed to downcast ConnectState to OverlapConnectState");
  }
}

// The mass is an argument because callers differ: linOp passes the action's own mass, while
// DeltaLs passes 0.
UnprecLinearOperator<LatticeFermion>* OvlapPartFrac4DFermAct::unprecLinOp(State state, const Real& m) const
{
  return new OverlapDiracLinOp(signFunction(state, EXACT, "unprecLinOp"), state->getFermBC(), m);
}
Operator* OvlapPartFrac4DFermAct::linOpPrecondition(State state) const
{
  return new OverlapDiracLinOp(signFunction(state, PRECONDITIONER, "linOpPrecondition"), state->getFermBC(),
                               params.Mass);
}

Operator* OvlapPartFrac4DFermAct::lgamma5epsH(State state) const
{
  return new Gamma5SignLinOp(signFunction(state, EXACT, "lgamma5epsH"));
}
Operator* OvlapPartFrac4DFermAct::lgamma5epsHPrecondition(State state) const
{
  return new Gamma5SignLinOp(signFunction(state, PRECONDITIONER));
}

DiffLinearOperator<LatticeFermion>* OvlapPartFrac4DFermAct::lMdagM(State state, Chirality chirality) const
{
  // Without a definite chirality the shortcut does not apply, so the general product of D and its
  // adjoint is used.
  if (chirality == CH_NONE) return lMdagM(state);
  return new OverlapChiralDdagD(signFunction(state, EXACT), state->getFermBC(), params.Mass, chirality);
}
Operator* OvlapPartFrac4DFermAct::lMdagMPrecondition(State state, Chirality chirality) const
{
  if (chirality == CH_NONE) return lMdagM(state);
  return new OverlapChiralDdagD(signFunction(state, PRECONDITIONER), state->getFermBC(), params.Mass, chirality);
}
Operator* OvlapPartFrac4DFermAct::lMdagMPrecondition(State state) const
{
  // Works for a vector of either or mixed chirality, at the price of applying D and then its
  // adjoint, each with its own sign function.
  return new MdagMLinOp<LatticeFermion>(linOpPrecondition(state));
}

DEFINE_FERMACT(OvlapPartFrac4DFermAct, LatticeFermion, WilsonTypeFermAct<LatticeFermion>, createFermAct4D,
               WilsonTypeFermBCEnv::reader, Params, "OVERLAP_PARTIAL_FRACTION_4D")
} // namespace Kestrel
