// What the five-dimensional overlap actions share: parameters, coefficients with their report, and the frame.
#pragma once

#include "actions/ferm/linop/contfrac5d_linop_array_w.h"
#include "actions/ferm/linop/ovext_linop_array_w.h"
#include "fermact5d.h"
#include "sign_approximation.h"

#include <functional>

namespace Kestrel {
// A kind derives, reads its group in a constructor (xml, path), and has writeElements(xml).
struct Overlap5DParams
{
  Real Mass;
  int RatPolyDeg = 0;
  SignApproximationParams approximation;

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

// The odd number of slices that a degree takes. A degree below the least ends the run.
int getN5FromRatPolyDeg(int RatPolyDeg, int least = 1);

// Both print a report; heading gives the action's own lines in it.
ContinuedFraction continuedFraction(const Overlap5DParams& param,
                                    const std::function<void(const ContinuedFraction&)>& heading);
PartialFractions partialFractions(const Overlap5DParams& param);

// 2 + (b5 - c5) D_W
Handle<LinearOperator<LatticeFermion>> transferDenominator(Handle<FermState<LatticeFermion>> state,
                                                           const Real& OverMass, const Real& b5, const Real& c5);

// Base is the whole or the even-odd interface. None of these actions offers its four-dimensional operator.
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
  const Creator creator;
  const Params params;
  const int N5;
};

template <class Params>
using UnprecOverlap5DFermAct = Overlap5DFermAct<UnprecWilsonTypeFermAct5D<LatticeFermion>, Params>;
template <class Params>
using EvenOddPrecOverlap5DFermAct = Overlap5DFermAct<EvenOddPrecConstDetWilsonTypeFermAct5D<LatticeFermion>, Params>;
} // namespace Kestrel
