// Shamir's domain-wall actions, "DWF" and "UNPRECONDITIONED_DWF", and those with the overlap operator's own kernel,
// "OVDWF" and "UNPRECONDITIONED_OVDWF".
#pragma once

#include "dwf_fermact_base_array_w.h"

namespace Kestrel {
// Defines the parameters of the domain-wall actions and the two action templates that turn them
// into linear operators. The parameter types read themselves in their constructors, and one read
// template serves them all. Each action template takes its base class as an argument, so that one
// body gives both an even-odd action and one on all sites. The two templates differ in the
// operators they make, in whether these get an anisotropy, and in the observables they report.
struct DWFermActParams
{
  DWFermActParams() = default;
  DWFermActParams(XMLReader& xml, const std::string& path);

  Real OverMass = 0; // the height of the wall, M5
  Real Mass = 0;
  Real a5 = 1; // without effect
  int N5 = 0;
};
using UnprecOvDWFermActArrayParams = DWFermActParams;
using EvenOddPrecOvDWFermActArrayParams = DWFermActParams;

struct UnprecDWFermActArrayParams : DWFermActParams
{
  UnprecDWFermActArrayParams() = default;
  UnprecDWFermActArrayParams(XMLReader& xml, const std::string& path);
  AnisoParam_t anisoParam;
};

// Parameters of the even-odd domain-wall action. In its input a group "ChiralParam" may hold OverMass, N5 and a5.
struct EvenOddPrecDWFermActArrayParams : UnprecDWFermActArrayParams
{
  EvenOddPrecDWFermActArrayParams() = default;
  EvenOddPrecDWFermActArrayParams(XMLReader& xml, const std::string& path);
};

// Constructs the very type it is called with, so each derived type is read by its own rules. The
// assignment replaces all old values, and the constraint keeps the template away from unrelated
// types.
template <std::derived_from<DWFermActParams> Params> void read(XMLReader& xml, const std::string& path, Params& param)
{
  param = Params(xml, path);
}

// Shamir's domain-wall action, on all sites or even-odd, as Base says.
template <class Base> class ShamirFermAct : public DWFermActWith<Base, UnprecDWFermActArrayParams>
{
public:
  using DWFermActWith<Base, UnprecDWFermActArrayParams>::DWFermActWith;
  using typename Base::State;

  // The mass m_q comes from the caller and not from param.Mass, so operators of different masses
  // can be made for the same wall.
  UnprecDWLinOpArray* unprecLinOp(State state, const Real& m_q) const override
  {
    return new UnprecDWLinOpArray(state, this->param.OverMass, m_q, this->size(), this->param.anisoParam);
  }
  // Without the word override, the template also compiles on a Base that has no such function.
  EvenOddPrecDWLinOpArray* precLinOp(State state, const Real& m_q) const
  {
    return new EvenOddPrecDWLinOpArray(state, this->param.OverMass, m_q, this->size(), this->param.anisoParam);
  }
  LinearOperatorArray<LatticeFermion>* hermitianLinOp(State state) const override
  {
    // An even-odd action uses the Hermitian operator of its base; on all sites the operator of
    // linOp is wrapped in lg5RHermArray.
    return this->isEvenOdd ? Base::hermitianLinOp(state) : new lg5RHermArray(this->linOp(state));
  }

private:
  typename Base::Observables observables() const override { return Base::Observables::midpointAndCurrents; }
};
using EvenOddPrecDWFermActArray = ShamirFermAct<EvenOddPrecDWFermActBaseArray>;
using UnprecDWFermActArray = ShamirFermAct<UnprecDWFermActBaseArray>;

// Passes no anisotropy, as DWFermActParams holds none, and leaves hermitianLinOp to its base
// classes.
template <class Base> class OvDWFermAct : public DWFermActWith<Base, DWFermActParams>
{
public:
  using DWFermActWith<Base, DWFermActParams>::DWFermActWith;
  using typename Base::State;

  UnprecOvDWLinOpArray* unprecLinOp(State state, const Real& m_q) const override
  {
    return new UnprecOvDWLinOpArray(state, this->param.OverMass, m_q, this->size());
  }
  EvenOddPrecOvDWLinOpArray* precLinOp(State state, const Real& m_q) const
  {
    return new EvenOddPrecOvDWLinOpArray(state, this->param.OverMass, m_q, this->size());
  }

private:
  typename Base::Observables observables() const override { return Base::Observables::none; }
};
using EvenOddPrecOvDWFermActArray = OvDWFermAct<EvenOddPrecDWFermActBaseArray>;
using UnprecOvDWFermActArray = OvDWFermAct<UnprecDWFermActBaseArray>;

DECLARE_FERMACT_5D(EvenOddPrecDWFermActArray)
DECLARE_FERMACT_5D(UnprecDWFermActArray)
DECLARE_FERMACT_5D(EvenOddPrecOvDWFermActArray)
DECLARE_FERMACT_5D(UnprecOvDWFermActArray)
} // namespace Kestrel
