#include "contfrac5d_fermact_array_w.h"

#include "actions/ferm/qprop/overlap5d_qprop.h"
#include "register_fermact5d.h"

namespace Kestrel {
namespace {
ContinuedFraction evenOddFraction(const char* title, const ContFracParams& p)
{
  return continuedFraction(p, [&](const ContinuedFraction& cf) {
    WrenIO::cout << title << "\n  Degree=" << p.RatPolyDeg << "  N5=" << cf.size() << " scale=" << cf.scale
                 << "  Mass=" << p.Mass << "\n  OverMass=" << p.OverMass << "  IsLastZeroP=" << int(cf.isLastZeroP)
                 << std::endl;
  });
}
} // namespace

void ContFracParams::readElements(XMLReader& group)
{
  read(group, "Mass", Mass);
  read(group, "RatPolyDeg", RatPolyDeg);
  read(group, "OverMass", OverMass);
  approximation = SignApproximationParams(group, ".");
}

void ContFracParams::writeDegree(XMLWriter& xml) const
{
  write(xml, "RatPolyDeg", RatPolyDeg);
  write(xml, "ApproximationType", approximation.type);
}

EvenOddPrecOvlapContFrac5DFermActParams::EvenOddPrecOvlapContFrac5DFermActParams(XMLReader& xml,
                                                                                 const std::string& path)
{
  try {
    XMLReader group(xml, path);
    readElements(group);
  } catch (const std::string& e) {
    abortRun("Caught Exception reading prec ContFrac Fermact params: " + e);
  }
}

void EvenOddPrecOvlapContFrac5DFermActParams::writeElements(XMLWriter& xml) const
{
  write(xml, "Mass", Mass);
  write(xml, "OverMass", OverMass);
  writeDegree(xml);
  writeInterval(xml);
}

template <bool evenOdd> HTContFracParams<evenOdd>::HTContFracParams(XMLReader& xml, const std::string& path)
{
  try {
    XMLReader group(xml, path);
    readElements(group);
    if (group.count("b5") + group.count("c5") == 0) {
      WrenIO::cout << "b5 and c5 not specified. Using Shamir values: b5=1 c5=0" << std::endl;
      return;
    }
    read(group, "b5", b5);
    read(group, "c5", c5);
  } catch (const std::string& e) {
    abortRun(std::string("Caught Exception reading ") + (evenOdd ? "" : "Unprec ") +
             "HT ContFrac Fermact params: " + e);
  }
}

template <bool evenOdd> void HTContFracParams<evenOdd>::writeElements(XMLWriter& xml) const
{
  if (evenOdd) write(xml, "Mass", Mass);
  write(xml, "OverMass", OverMass);
  if (!evenOdd) write(xml, "Mass", Mass);
  writeDegree(xml);
  write(xml, "b5", b5);
  write(xml, "c5", c5);
  writeInterval(xml);
}

template struct HTContFracParams<true>;
template struct HTContFracParams<false>;

ContinuedFraction EvenOddPrecOvlapContFrac5DFermActArray::init() const
{
  return evenOddFraction("EvenOddPrecOvlapContfrac5d: ", params);
}
WrenEvenOddPrecOvlapContFrac5DLinOpArray* EvenOddPrecOvlapContFrac5DFermActArray::linOp(State state) const
{
  return new WrenEvenOddPrecOvlapContFrac5DLinOpArray(state, params.Mass, params.OverMass, init());
}
EvenOddPrecOvlapContFrac5DPVLinOpArray* EvenOddPrecOvlapContFrac5DFermActArray::linOpPV(State state) const
{
  return new EvenOddPrecOvlapContFrac5DPVLinOpArray(state, params.OverMass, init());
}
SystemSolver<LatticeFermion>* EvenOddPrecOvlapContFrac5DFermActArray::qprop(State state,
                                                                            const GroupXML_t& invParam) const
{
  return new ContFrac5DQprop(linOp(state), params.Mass, invParam);
}

ContinuedFraction EvenOddPrecHtContFrac5DFermActArray::init() const
{
  return evenOddFraction("EvenOddPrecHtContfrac5d: ", params);
}
EvenOddPrecHtContFrac5DLinOpArray* EvenOddPrecHtContFrac5DFermActArray::linOp(State state) const
{
  return new EvenOddPrecHtContFrac5DLinOpArray(state, params.Mass, params.OverMass, init(), params.b5, params.c5);
}
SystemSolver<LatticeFermion>* EvenOddPrecHtContFrac5DFermActArray::qprop(State state, const GroupXML_t& invParam) const
{
  const auto Den = transferDenominator(state, params.OverMass, params.b5, params.c5);
  return new HtContFrac5DQprop(linOp(state), params.Mass, invParam, Den);
}

ContinuedFraction UnprecHTContFrac5DFermActArray::init() const
{
  return continuedFraction(params, [&](const ContinuedFraction& cf) {
    WrenIO::cout << "UnprecHTContfrac5d:\n Degree=" << params.RatPolyDeg << " N5=" << N5 << " scale=" << cf.scale
                 << " Mass=" << params.Mass << std::endl;
  });
}
UnprecHTContFrac5DLinOpArray* UnprecHTContFrac5DFermActArray::linOp(State state) const
{
  return new UnprecHTContFrac5DLinOpArray(state, params.Mass, params.OverMass, init(), params.b5, params.c5);
}
SystemSolver<LatticeFermion>* UnprecHTContFrac5DFermActArray::qprop(State state, const GroupXML_t& invParam) const
{
  const auto Den = transferDenominator(state, params.OverMass, params.b5, params.c5);
  return new OvHTCFZ5DQprop(linOp(state), params.Mass, invParam, Den);
}

namespace EvenOddPrecOvlapContFrac5DFermActArrayEnv {
const std::string name = "OVERLAP_CONTINUED_FRACTION_5D";
bool registerAll()
{
  return registerFermAct5D<EvenOddPrecOvlapContFrac5DFermActArray, EvenOddPrecOvlapContFrac5DFermActParams>(name);
}
} // namespace EvenOddPrecOvlapContFrac5DFermActArrayEnv
namespace EvenOddPrecHtContFrac5DFermActArrayEnv {
const std::string name = "HT_CONTINUED_FRACTION_5D";
bool registerAll()
{
  return registerFermAct5D<EvenOddPrecHtContFrac5DFermActArray, EvenOddPrecHtContFrac5DFermActParams>(name);
}
} // namespace EvenOddPrecHtContFrac5DFermActArrayEnv
namespace UnprecHTContFrac5DFermActArrayEnv {
const std::string name = "UNPRECONDITIONED_HT_CONTINUED_FRACTION_5D";
bool registerAll() { return registerFermAct5D<UnprecHTContFrac5DFermActArray, UnprecHTContFrac5DFermActParams>(name); }
} // namespace UnprecHTContFrac5DFermActArrayEnv
} // namespace Kestrel
