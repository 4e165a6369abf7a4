// What the five-dimensional overlap actions share: parameters, coefficients with their report, and the frame.
#pragma once

#include "actions/ferm/linop/contfrac5d_linop_array_w.h"
#include "actions/ferm/linop/wilson_linop.h"
#include "actions/ferm/qprop/overlap5d_qprop.h"
#include "fermact_env.h"
#include "sign_approximation.h"

#include <functional>

namespace Kestrel {
// Base of the parameters of five-dimensional overlap actions. For read() and write(), a derived class needs a
// constructor from (xml, path) and a function writeElements(xml).
struct Overlap5DParams : SignApproximationParams
{
  Real Mass;
  int RatPolyDeg = 0;

protected:
  void writeInterval(XMLWriter& xml) const;
};

template <std::derived_from<Overlap5DParams> Params> void read(XMLReader& xml, const std::string& path, Params& param)
{
  param = Params(xml, path);
}
template <std::derived_from<Overlap5DParams> Params>
void write(XMLWriter& xml, const std::string& path, const Params& param)
{
  if (path != ".") push(xml, path);
  param.writeElements(xml);
  if (path != ".") pop(xml);
}

// Returns the number of slices for an approximation of degree RatPolyDeg: the degree, or one more if it is even. A
// degree below the least ends the run.
int getN5FromRatPolyDeg(int RatPolyDeg, int least = 1);

// Computes the continued fraction of the sign function that param asks for, and prints a report. The caller passes a
// callback that prints the lines about its action.
ContinuedFraction continuedFraction(const Overlap5DParams& param,
                                    const std::function<void(const ContinuedFraction&)>& heading);
// Computes the partial fractions of the sign function that param asks for, and prints a report of them:
//   sgn(y) = y (coeffP + sum resP[k] / (y^2 + rootQ[k]))
void partialFractions(const Overlap5DParams& param, Real& coeffP, multi1d<Real>& resP, multi1d<Real>& rootQ);

// Base of the five-dimensional overlap actions, on all sites or even-odd, as Base says. They have no effective
// four-dimensional operator: linOp4D and DeltaLs end the run.
template <class Base, class Params> class Overlap5DFermAct : public Base
{
public:
  using typename Base::State;
  using Creator = Handle<CreateFermState<LatticeFermion>>;
  Overlap5DFermAct(const Creator& creator, const Params& params)
      : creator(creator), params(params), N5(getN5FromRatPolyDeg(params.RatPolyDeg, Params::leastDegree))
  {
  }

  const CreateFermState<LatticeFermion>& getCreateState() const override { return *creator; }
  Real getQuarkMass() const override { return params.Mass; }
  int size() const override { return N5; }

  LinearOperator<LatticeFermion>* linOp4D(State, const Real&, const GroupXML_t&) const override
  {
    abortRun("linOp4D not implemented");
  }
  LinearOperator<LatticeFermion>* DeltaLs(State state, const GroupXML_t& invParam) const override
  {
    return linOp4D(state, 0, invParam);
  }

protected:
  // Makes the solver for quark propagators of an overlap action whose kernel, with the Wilson operator D_W, is
  // (b5 + c5) gamma5 D_W / (2 + (b5 - c5) D_W).
  template <class Qprop> Qprop* transferQprop(State state, const GroupXML_t& invParam) const
  {
    const typename Qprop::Operator4D D_W(new UnprecWilsonLinOp(state, -params.OverMass));
    const Handle A(this->linOp(state));
    return new Qprop(A, D_W, params.Mass, params.b5 - params.c5, SysSolverCGParams(invParam));
  }

  const Creator creator;
  const Params params;
  const int N5;
  const bool isLastZeroP = params.RatPolyDeg % 2 == 0;
};

template <class Params>
using UnprecOverlap5DFermAct = Overlap5DFermAct<UnprecWilsonTypeFermAct5D<LatticeFermion>, Params>;
template <class Params>
using EvenOddPrecOverlap5DFermAct = Overlap5DFermAct<EvenOddPrecConstDetWilsonTypeFermAct5D<LatticeFermion>, Params>;
} // namespace Kestrel
