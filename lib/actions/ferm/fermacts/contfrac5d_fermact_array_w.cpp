/*
 * Reads and writes the parameters of the continued-fraction actions, and makes their operators and
 * solvers. The parameters go through continuedFraction, which yields the coefficients and the
 * scale; linOp passes these on with the masses and the state. The even-odd operators take the
 * fraction as a whole, while the unpreconditioned one gets separate arrays with the scale already
 * multiplied in. The actions here do not store the coefficients, so each call of linOp asks for
 * them again.
 */
#include "contfrac5d_fermact_array_w.h"

namespace Kestrel {
namespace {
// The heading is a callback because N5 and the scale are not among the parameters printed with
// them: they come from the finished fraction, and N5 is its size.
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
  readApproximation(group);
}

void ContFracParams::writeDegree(XMLWriter& xml) const
{
  write(xml, "RatPolyDeg", RatPolyDeg);
  write(xml, "ApproximationType", ApproximationType);
}

EvenOddPrecOvlapContFrac5DFermActParams::EvenOddPrecOvlapContFrac5DFermActParams(XMLReader& xml,
                                                                                 const std::string& path)
{
  // Only a thrown std::string becomes a message that ends the run; exceptions of other types pass
  // through to the caller.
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
    // With neither element the initial values b5 = 1 and c5 = 0 stay. With just one of them the
    // sum is 1, so both are read.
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
  // The two forms differ only in the place of Mass: before OverMass if even-odd, after it if not.
  if (evenOdd) write(xml, "Mass", Mass);
  write(xml, "OverMass", OverMass);
  if (!evenOdd) write(xml, "Mass", Mass);
  writeDegree(xml);
  write(xml, "b5", b5);
  write(xml, "c5", c5);
  writeInterval(xml);
}

// The template's members are defined in this file, so both forms have to be instantiated here for
// other files to link.
template struct HTContFracParams<true>;
template struct HTContFracParams<false>;

ContinuedFraction EvenOddPrecOvlapContFrac5DFermActArray::fraction() const
{
  return evenOddFraction("EvenOddPrecOvlapContfrac5d: ", params);
}
WrenEvenOddPrecOvlapContFrac5DLinOpArray* EvenOddPrecOvlapContFrac5DFermActArray::linOp(State state) const
{
  return new WrenEvenOddPrecOvlapContFrac5DLinOpArray(state, params.Mass, params.OverMass, fraction());
}
EvenOddPrecOvlapContFrac5DPVLinOpArray* EvenOddPrecOvlapContFrac5DFermActArray::linOpPV(State state) const
{
  // This operator gets no quark mass, only OverMass and a fraction made from the same parameters
  // as that of linOp.
  return new EvenOddPrecOvlapContFrac5DPVLinOpArray(state, params.OverMass, fraction());
}
SystemSolver<LatticeFermion>* EvenOddPrecOvlapContFrac5DFermActArray::qprop(State state,
                                                                            const GroupXML_t& invParam) const
{
  const Handle A(linOp(state));
  return new ContFrac5DQprop(A, params.Mass, SysSolverCGParams(invParam));
}

ContinuedFraction EvenOddPrecHtContFrac5DFermActArray::fraction() const
{
  return evenOddFraction("EvenOddPrecHtContfrac5d: ", params);
}
EvenOddPrecHtContFrac5DLinOpArray* EvenOddPrecHtContFrac5DFermActArray::linOp(State state) const
{
  return new EvenOddPrecHtContFrac5DLinOpArray(state, params.Mass, params.OverMass, fraction(), params.b5, params.c5);
}
SystemSolver<LatticeFermion>* EvenOddPrecHtContFrac5DFermActArray::qprop(State state, const GroupXML_t& invParam) const
{
  return transferQprop<HtContFrac5DQprop>(state, invParam);
}

void UnprecHTContFrac5DFermActArray::init(multi1d<Real>& alpha, multi1d<Real>& beta) const
{
  const auto heading = [&](const ContinuedFraction& cf) {
    WrenIO::cout << "UnprecHTContfrac5d:\n Degree=" << params.RatPolyDeg << " N5=" << N5 << " scale=" << cf.scale
                 << " Mass=" << params.Mass << std::endl;
  };
  Real scale;
  continuedFraction(params, heading).copyTo(scale, alpha, beta);
  // The operator's constructor has no argument for the scale, so beta carries it: a scale of 0.5
  // turns beta = (2, 3) into (1, 1.5).
  for (Real& b : beta) b *= scale;
}
UnprecHTContFrac5DLinOpArray* UnprecHTContFrac5DFermActArray::linOp(State state) const
{
  multi1d<Real> alpha, beta;
  init(alpha, beta);
  // The unique_ptr frees the operator if init throws. After init, release gives up that ownership
  // and the caller has to take it over.
  auto M = std::make_unique<UnprecHTContFrac5DLinOpArray>(params.OverMass, params.Mass, N5, alpha, beta, isLastZeroP);
  M->init(state, params.b5, params.c5);
  return M.release();
}
SystemSolver<LatticeFermion>* UnprecHTContFrac5DFermActArray::qprop(State state, const GroupXML_t& invParam) const
{
  return transferQprop<OvHTCFZ5DQprop>(state, invParam);
}

DEFINE_FERMACT_5D(EvenOddPrecOvlapContFrac5DFermActArray, EvenOddPrecOvlapContFrac5DFermActParams,
                  "OVERLAP_CONTINUED_FRACTION_5D")
DEFINE_FERMACT_5D(EvenOddPrecHtContFrac5DFermActArray, EvenOddPrecHtContFrac5DFermActParams, "HT_CONTINUED_FRACTION_5D")
DEFINE_FERMACT_5D(UnprecHTContFrac5DFermActArray, UnprecHTContFrac5DFermActParams,
                  "UNPRECONDITIONED_HT_CONTINUED_FRACTION_5D")
} // namespace Kestrel
