/*
 * Reads and writes the parameters of the extended overlap actions and builds their operators. The
 * tuning strategy travels through the parameters as XML text and becomes an object when the action
 * is constructed. Each linOp call then computes the partial fractions, lets the strategy derive
 * one beta per pole from them, and hands both to the operator.
 */
#include "ovext_fermact_array_w.h"

#include "io/state_info_io.h"

namespace Kestrel {
namespace {
AbsOvExtTuningStrategy* createStrategy(const std::string& element)
{
  std::istringstream text(element);
  XMLReader xml(text);
  std::string name;
  try {
    read(xml, "/TuningStrategy/Name", name);
  } catch (const std::string& e) {
    abortRun("Caught exception processing TuningStrategy: " + e);
  }
  // Stands outside the try block, so the exception for an unregistered name reaches the caller,
  // while a missing Name ends the run above. The reader is local: a strategy has to take what it
  // needs from it during construction.
  return OvExtTuningStrategyFactory::Instance().createObject(name, xml, "/TuningStrategy");
}
} // namespace

OvExtFermActArrayParams::OvExtFermActArrayParams(XMLReader& xml, const std::string& path)
{
  try {
    XMLReader group(xml, path);
    read(group, "OverMass", OverMass);
    read(group, "b5", b5);
    read(group, "c5", c5);
    read(group, "Mass", Mass);
    read(group, "RatPolyDeg", RatPolyDeg);
    read(group, "ApproximationType", ApproximationType); // which has no default here
    readApproximation(group);
    // Kept as text because the strategy is parsed later, in the constructor of the action.
    TuningStrategy = elementText(group, "TuningStrategy");
  } catch (const std::string& e) {
    WrenIO::cout << "Caught Exception while reading XML: " << e << std::endl;
    Wren_abort(1);
  }
}

void OvExtFermActArrayParams::writeElements(XMLWriter& xml) const
{
  write(xml, "OverMass", OverMass);
  write(xml, "b5", b5);
  write(xml, "c5", c5);
  write(xml, "Mass", Mass);
  write(xml, "RatPolyDeg", RatPolyDeg);
  write(xml, "ApproximationType", ApproximationType);
  // With the other approximation types the output has no ApproxMin or ApproxMax.
  if (ApproximationType == COEFF_TYPE_ZOLOTAREV) writeInterval(xml);
  write(xml, "TuningStrategy", TuningStrategy);
}

// The base is initialised first, so a degree below leastDegree ends the run before the strategy is
// parsed.
template <class Base, class LinOp, class Qprop>
OvExtFermActArray<Base, LinOp, Qprop>::OvExtFermActArray(const Handle<CreateFermState<LatticeFermion>>& creator,
                                                         const OvExtFermActArrayParams& params)
    : Overlap5DFermAct<Base, OvExtFermActArrayParams>(creator, params), tune(createStrategy(params.TuningStrategy))
{
}

template <class Base, class LinOp, class Qprop> LinOp* OvExtFermActArray<Base, LinOp, Qprop>::linOp(State state) const
{
  const OvExtFermActArrayParams& p = this->params;
  int Npoles;
  Real coeffP;
  multi1d<Real> resP, rootQ, beta;
  // Has to come before the tuning, because the strategies size beta by resP. The coefficients are
  // not cached: each call computes them and prints the report again.
  init(Npoles, coeffP, resP, rootQ);
  (*tune)(beta, coeffP, resP, rootQ, p.Mass);
  return new LinOp(state, Npoles, coeffP, resP, rootQ, beta, p.OverMass, p.Mass, p.b5, p.c5);
}

// The member templates are defined in this source file, so the two forms in use are instantiated
// here for other translation units to link against.
template class OvExtFermActArray<EvenOddPrecConstDetWilsonTypeFermAct5D<LatticeFermion>, EvenOddPrecOvExtLinOpArray,
                                 PrecOvExt5DQprop>;
template class OvExtFermActArray<UnprecWilsonTypeFermAct5D<LatticeFermion>, UnprecOvExtLinOpArray, OvExt5DQprop>;

DEFINE_FERMACT_5D(EvenOddPrecOvExtFermActArray, EvenOddPrecOvExtFermActArrayParams, "OVEXT")
DEFINE_FERMACT_5D(UnprecOvExtFermActArray, UnprecOvExtFermActArrayParams, "UNPRECONDITIONED_OVEXT")
} // namespace Kestrel
