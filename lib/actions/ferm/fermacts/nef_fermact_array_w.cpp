/*
 * Reads the parameters of the domain-wall actions with coefficients b5 and c5, and computes these
 * coefficients for each slice. The three versions of initCoeffs differ in their source: one pair
 * for all slices, the points of a sign approximation, or a list from the input. The latter two
 * work with the sum b5 + c5, which varies from slice to slice, and the difference b5 - c5, which
 * does not. The operators made in the header call initCoeffs anew each time, so its printout
 * appears once per operator.
 */
#include "nef_fermact_array_w.h"

namespace Kestrel {
NEFFermActParams::NEFFermActParams(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  read(group, "OverMass", OverMass);
  read(group, "Mass", Mass);
  read(group, "N5", N5);
  read(group, "b5", b5);
  read(group, "c5", c5);
}

// The try block encloses the base class too, so an error while reading Mass or N5 is reported in
// the same way as one in the approximation.
ZoloNEFFermActParams::ZoloNEFFermActParams(XMLReader& xml, const std::string& path)
try : NEFFermActParams(xml, path) {
  XMLReader group(xml, path);
  readApproximation(group);
} catch (const std::string& e) {
  abortRun("Caught Exception : " + e);
}

EvenOddPrecKNOFermActArrayParams::EvenOddPrecKNOFermActArrayParams(XMLReader& xml, const std::string& path)
try {
  XMLReader group(xml, path);
  read(group, "OverMass", OverMass);
  read(group, "Mass", Mass);
  read(group, "a5", a5);
  read(group, "coefs", coefs);
  // N5 is not read but counted: a list of 12 coefs makes 12 slices.
  N5 = coefs.size();
} catch (const std::string& e) {
  abortRun("Caught Exception : " + e);
}

void read(XMLReader& xml, const std::string& path, EvenOddPrecKNOFermActArrayParams& param)
{
  param = EvenOddPrecKNOFermActArrayParams(xml, path);
}

template <class Base>
NEFFermAct<Base>::NEFFermAct(const Handle<CreateFermState<LatticeFermion>>& creator, const NEFFermActParams& param)
    : GenNEFFermAct<Base, NEFFermActParams>(creator, param)
{
  if (this->isEvenOdd)
    WrenIO::cout << "Construct EvenOddPrecNEFFermActArray: OverMass = " << param.OverMass << "  Mass = " << param.Mass
                 << "  N5 = " << param.N5 << "  b5 = " << param.b5 << "  c5 = " << param.c5 << std::endl;
}

// Assigning a single Real to a multi1d sets all its present elements, so the arrays must have
// their size first.
template <class Base> void NEFFermAct<Base>::initCoeffs(multi1d<Real>& b5, multi1d<Real>& c5) const
{
  b5.resize(this->size());
  c5.resize(this->size());
  b5 = this->param.b5;
  c5 = this->param.c5;
}

// As b5 and c5 are the same on all slices, this uses the operator that takes them as two numbers,
// and initCoeffs is not needed.
template <class Base>
EvenOddPrecNEFDWLinOpArray* NEFFermAct<Base>::precLinOp(typename Base::State state, const Real& m_q) const
{
  const NEFFermActParams& param = this->param;
  return new EvenOddPrecNEFDWLinOpArray(state, param.OverMass, param.b5, param.c5, m_q, param.N5);
}

// Slice s scales the kernel by omega = 1 / gamma, where gamma is the s-th point at which the approximation is exact.
template <class Base> void ZoloNEFFermAct<Base>::initCoeffs(multi1d<Real>& b5, multi1d<Real>& c5) const
{
  const ZoloNEFFermActParams& param = this->param;
  const int N5 = param.N5;
  param.announce();
  const SignApproximation R = param.compute(N5);
  // The loops below take one point for each slice, so the approximation has to have exactly N5 of
  // them.
  if (R->n != N5) abortRun("Error:rdata->n != N5");
  const auto gamma = [&](int s) { return R->unit_points[s] * param.range(); };
  // The b5 and c5 of the input serve only through these two numbers: omega scales the sum, while
  // the difference stays the same on all slices.
  const double sum = toDouble(param.b5 + param.c5), difference = toDouble(param.b5 - param.c5);

  WrenIO::cout << "Initing Zolo NEF Linop: N5=" << N5 << " b5+c5=" << sum << " b5-c5=" << difference
               << " epsilon=" << param.epsilon() << " scale=" << param.ApproxMax
               << (this->isEvenOdd ? " maxerr=" : " Maxerr=") << R->max_error << std::endl;
  if (!this->isEvenOdd)
    for (int s = 0; s < N5; ++s) WrenIO::cout << "gamma[" << s << "] = " << gamma(s) << std::endl;

  b5.resize(N5);
  c5.resize(N5);
  for (int s = 0; s < N5; ++s) {
    // Solves b + c = omega * sum and b - c = difference. With b5 = 1.5, c5 = 0.5 and gamma = 0.5,
    // sum is 2, difference 1 and omega 2, so b = (4 + 1) / 2 = 2.5 and c = (4 - 1) / 2 = 1.5.
    const double omega = 1 / gamma(s), b = (omega * sum + difference) / 2, c = (omega * sum - difference) / 2;
    b5[s] = b;
    c5[s] = c;
    WrenIO::cout << "i=" << s << " omega[" << s << "]=" << omega << " b5[" << s << "] =" << b << " c5[" << s
                 << "] =" << c << std::endl;
    // A check for the reader of the log: up to rounding, the first number is sum and the second is
    // difference on every slice.
    WrenIO::cout << "i=" << s << " b5[" << s << "]+c5[" << s << "]/omega[" << s << "] =" << (b + c) / omega << " b5["
                 << s << "]-c5[" << s << "]=" << b - c << std::endl;
  }
}

void EvenOddPrecKNOFermActArray::initCoeffs(multi1d<Real>& b5, multi1d<Real>& c5) const
{
  const std::string indent(27, ' ');
  WrenIO::cout << "Initing General NEF Linop: N5=" << size() << std::endl;
  WrenIO::cout << indent << "a5=" << param.a5 << std::endl;
  for (int s = 0; s < size(); ++s) WrenIO::cout << indent << "coef(" << s << ") = " << param.coefs[s] << std::endl;

  b5.resize(size());
  c5.resize(size());
  for (int s = 0; s < size(); ++s) {
    // Inverts coefs = b5 + c5 and a5 = b5 - c5: a coefficient of 3 with a5 = 1 gives b5 = 2 and c5
    // = 1.
    b5[s] = 0.5 * (param.coefs[s] + param.a5);
    c5[s] = 0.5 * (param.coefs[s] - param.a5);
    WrenIO::cout << " b5[" << s << "] =" << b5[s] << " c5[" << s << "] =" << c5[s] << std::endl;
  }
}

// The templates' members are defined in this file, so both bases are instantiated here for use
// elsewhere.
template class NEFFermAct<EvenOddPrecDWFermActBaseArray>;
template class NEFFermAct<UnprecDWFermActBaseArray>;
template class ZoloNEFFermAct<EvenOddPrecDWFermActBaseArray>;
template class ZoloNEFFermAct<UnprecDWFermActBaseArray>;

// The text is the name by which an input selects the action. KNO has only an even-odd form.
DEFINE_FERMACT_5D(EvenOddPrecNEFFermActArray, EvenOddPrecNEFFermActArrayParams, "NEF")
DEFINE_FERMACT_5D(UnprecNEFFermActArray, UnprecNEFFermActArrayParams, "UNPRECONDITIONED_NEF")
DEFINE_FERMACT_5D(EvenOddPrecZoloNEFFermActArray, EvenOddPrecZoloNEFFermActArrayParams, "ZOLO_NEF")
DEFINE_FERMACT_5D(UnprecZoloNEFFermActArray, UnprecZoloNEFFermActArrayParams, "UNPRECONDITIONED_ZOLO_NEF")
DEFINE_FERMACT_5D(EvenOddPrecKNOFermActArray, EvenOddPrecKNOFermActArrayParams, "KNO")
} // namespace Kestrel
