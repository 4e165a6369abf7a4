#include "ovext_fermact_array_w.h"

#include "io/state_info_io.h"
#include "register_fermact5d.h"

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
    read(group, "ApproximationType", approximation.type); // which has no default here
    approximation = SignApproximationParams(xml, path);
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
  write(xml, "ApproximationType", approximation.type);
  if (approximation.type == COEFF_TYPE_ZOLOTAREV) writeInterval(xml);
  write(xml, "TuningStrategy", TuningStrategy);
}

template <class Base, class LinOp, class Qprop>
OvExtFermActArray<Base, LinOp, Qprop>::OvExtFermActArray(const Handle<CreateFermState<LatticeFermion>>& creator,
                                                         const OvExtFermActArrayParams& params)
    : Overlap5DFermAct<Base, OvExtFermActArrayParams>(creator, params), tune(createStrategy(params.TuningStrategy))
{
}

template <class Base, class LinOp, class Qprop> LinOp* OvExtFermActArray<Base, LinOp, Qprop>::linOp(State state) const
{
  const OvExtFermActArrayParams& p = this->params;
  const PartialFractions pf = partialFractions(p);
  multi1d<Real> beta;
  (*tune)(beta, pf.coeffP, pf.resP, pf.rootQ, p.Mass);
  return new LinOp(state, pf, beta, p.OverMass, p.Mass, p.b5, p.c5);
}

template <class Base, class LinOp, class Qprop>
SystemSolver<LatticeFermion>* OvExtFermActArray<Base, LinOp, Qprop>::qprop(State state,
                                                                           const GroupXML_t& invParam) const
{
  const OvExtFermActArrayParams& p = this->params;
  return new Qprop(linOp(state), p.Mass, invParam, transferDenominator(state, p.OverMass, p.b5, p.c5));
}

template class OvExtFermActArray<EvenOddPrecConstDetWilsonTypeFermAct5D<LatticeFermion>, EvenOddPrecOvExtLinOpArray,
                                 PrecOvExt5DQprop>;
template class OvExtFermActArray<UnprecWilsonTypeFermAct5D<LatticeFermion>, UnprecOvExtLinOpArray, OvExt5DQprop>;

namespace EvenOddPrecOvExtFermActArrayEnv {
const std::string name = "OVEXT";
bool registerAll() { return registerFermAct5D<EvenOddPrecOvExtFermActArray, EvenOddPrecOvExtFermActArrayParams>(name); }
} // namespace EvenOddPrecOvExtFermActArrayEnv
namespace UnprecOvExtFermActArrayEnv {
const std::string name = "UNPRECONDITIONED_OVEXT";
bool registerAll() { return registerFermAct5D<UnprecOvExtFermActArray, UnprecOvExtFermActArrayParams>(name); }
} // namespace UnprecOvExtFermActArrayEnv
} // namespace Kestrel
