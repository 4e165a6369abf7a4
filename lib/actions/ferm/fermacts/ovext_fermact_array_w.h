// The extended overlap actions: the sign function of a domain wall's kernel in partial fractions.
#pragma once

#include "actions/ferm/linop/ovext_linop_array_w.h"
#include "overlap5d_fermact.h"
#include "ovext_tuning_strategy.h"

namespace Kestrel {
// One set of parameters serves both the even-odd and the unpreconditioned action; the two names
// below are aliases of it.
struct OvExtFermActArrayParams : Overlap5DParams
{
  // The base passes this to getN5FromRatPolyDeg. Degree 1 gives a single slice and no poles.
  static constexpr int leastDegree = 1;
  OvExtFermActArrayParams() = default;
  OvExtFermActArrayParams(XMLReader& xml, const std::string& path);
  void writeElements(XMLWriter& xml) const;

  // OverMass is positive by convention here: transferQprop negates it, so 1.4 gives the Wilson
  // operator the mass -1.4.
  Real OverMass, b5, c5;
  std::string TuningStrategy; // the element of that name, as text
};
using EvenOddPrecOvExtFermActArrayParams = OvExtFermActArrayParams;
using UnprecOvExtFermActArrayParams = OvExtFermActArrayParams;

template <class Base, class LinOp, class Qprop>
class OvExtFermActArray : public Overlap5DFermAct<Base, OvExtFermActArrayParams>
{
public:
  using typename Base::State;
  // Throws std::string if the "TuningStrategy" in the parameters names a kind that is not registered.
  OvExtFermActArray(const Handle<CreateFermState<LatticeFermion>>& creator, const OvExtFermActArrayParams& params);

  // The qualified name is needed: without it the call would find this member and recurse without
  // end.
  static int getN5FromRatPolyDeg(int n) { return Kestrel::getN5FromRatPolyDeg(n); }
  // Npoles follows from the computed arrays and may be 0, which leaves resP and rootQ empty.
  void init(int& Npoles, Real& coeffP, multi1d<Real>& resP, multi1d<Real>& rootQ) const
  {
    partialFractions(this->params, coeffP, resP, rootQ);
    Npoles = resP.size();
  }

  LinOp* linOp(State state) const override;
  SystemSolver<LatticeFermion>* qprop(State state, const GroupXML_t& invParam) const override
  {
    // The keyword template is needed because the base depends on template parameters, so the
    // compiler could not tell that "<" opens an argument list.
    return this->template transferQprop<Qprop>(state, invParam);
  }

  DiffLinearOperatorArray<LatticeFermion>* linOpPV(State) const override { abortRun("Ovext::linOpPV not implemented"); }
  LinearOperatorArray<LatticeFermion>* hermitianLinOp(State) const override
  {
    // One template serves both forms, so the operator type decides which action the message names.
    const std::string form = std::is_same_v<LinOp, UnprecOvExtLinOpArray> ? "Unprec" : "EvenOddPrec";
    abortRun(form + "OvExtFermActArray::gamma5HermLinOp not implemented");
  }

private:
  // Made once in the constructor and applied in each linOp, so the XML text is not parsed again.
  const Handle<AbsOvExtTuningStrategy> tune;
};

using EvenOddPrecOvExtFermActArray = OvExtFermActArray<EvenOddPrecConstDetWilsonTypeFermAct5D<LatticeFermion>,
                                                       EvenOddPrecOvExtLinOpArray, PrecOvExt5DQprop>;
using UnprecOvExtFermActArray =
    OvExtFermActArray<UnprecWilsonTypeFermAct5D<LatticeFermion>, UnprecOvExtLinOpArray, OvExt5DQprop>;

DECLARE_FERMACT_5D(EvenOddPrecOvExtFermActArray)
DECLARE_FERMACT_5D(UnprecOvExtFermActArray)
} // namespace Kestrel
