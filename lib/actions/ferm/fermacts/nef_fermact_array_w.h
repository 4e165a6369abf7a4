// The domain-wall actions with coefficients b5 and c5: the same for all slices ("NEF"), from an approximation to the
// sign function ("ZOLO_NEF"), or from a list ("KNO").
#pragma once

#include "dwf_fermact_base_array_w.h"
#include "sign_approximation.h"

namespace Kestrel {
struct NEFFermActParams
{
  NEFFermActParams() = default;
  NEFFermActParams(XMLReader& xml, const std::string& path);

  Real OverMass = 0; // the height of the wall, M5
  // For "NEF" these are the coefficients of each slice. For "ZOLO_NEF" they are a starting point,
  // from which initCoeffs derives different values for each slice.
  Real b5 = 0, c5 = 0;
  Real Mass = 0;
  int N5 = 0;
};
using EvenOddPrecNEFFermActArrayParams = NEFFermActParams;
using UnprecNEFFermActArrayParams = NEFFermActParams;

struct ZoloNEFFermActParams : NEFFermActParams, SignApproximationParams
{
  ZoloNEFFermActParams() = default;
  ZoloNEFFermActParams(XMLReader& xml, const std::string& path);
};
using EvenOddPrecZoloNEFFermActArrayParams = ZoloNEFFermActParams;
using UnprecZoloNEFFermActArrayParams = ZoloNEFFermActParams;

// Serves NEFFermActParams and what derives from it. Params is the full type, so reading
// ZoloNEFFermActParams also sets the fields of its approximation.
template <std::derived_from<NEFFermActParams> Params> void read(XMLReader& xml, const std::string& path, Params& param)
{
  param = Params(xml, path);
}

struct EvenOddPrecKNOFermActArrayParams
{
  EvenOddPrecKNOFermActArrayParams() = default;
  EvenOddPrecKNOFermActArrayParams(XMLReader& xml, const std::string& path);

  Real OverMass = 0;
  Real Mass = 0;
  Real a5 = 0;         // b5 - c5
  multi1d<Real> coefs; // b5 + c5, by slice
  // Has to agree with coefs when the fields are set by hand: the action takes its size from N5,
  // and initCoeffs reads coefs up to that number.
  int N5 = 0;          // the number of coefs
};
// Needed on its own, because this type does not derive from NEFFermActParams and the template
// above does not accept it.
void read(XMLReader& xml, const std::string& path, EvenOddPrecKNOFermActArrayParams& param);

// Base of the domain-wall actions with coefficients b5 and c5 for each slice.
template <class Base, class Params> class GenNEFFermAct : public DWFermActWith<Base, Params>
{
public:
  using DWFermActWith<Base, Params>::DWFermActWith;
  using typename Base::State;

  // Computes the coefficients b5 and c5 of all N5 slices.
  virtual void initCoeffs(multi1d<Real>& b5, multi1d<Real>& c5) const = 0;

  // The mass comes from the caller, while the coefficients do not depend on it. So the operator at
  // mass 1 that qprop asks for has the same b5 and c5 as the one at the quark mass.
  UnprecNEFDWLinOpArray* unprecLinOp(State state, const Real& m_q) const override
  {
    multi1d<Real> b5, c5;
    initCoeffs(b5, c5);
    return new UnprecNEFDWLinOpArray(state, this->param.OverMass, b5, c5, m_q, this->size());
  }
  // Not marked override, because only the even-odd base declares such a function. There this one
  // overrides it, and linOpAt reaches it for every solve. With the unpreconditioned base it is a
  // new virtual function that the base does not call.
  virtual EvenOddPrecDWLikeLinOpBaseArray* precLinOp(State state, const Real& m_q) const
  {
    multi1d<Real> b5, c5;
    initCoeffs(b5, c5);
    return new EvenOddPrecGenNEFDWLinOpArray(state, this->param.OverMass, m_q, b5, c5, this->size());
  }

private:
  // Makes quarkProp choose nef_quarkProp4, which gets the action itself and not a finished solver.
  typename Base::Observables observables() const override { return Base::Observables::midpoint; }
};

// The action with one b5 and one c5 for all slices.
template <class Base> class NEFFermAct : public GenNEFFermAct<Base, NEFFermActParams>
{
public:
  // Written out rather than inherited, because it prints the parameters of the even-odd form.
  NEFFermAct(const Handle<CreateFermState<LatticeFermion>>& creator, const NEFFermActParams& param);
  void initCoeffs(multi1d<Real>& b5, multi1d<Real>& c5) const override;
  // Returns a more specific type than the function it overrides, which C++ allows for pointers to
  // derived classes.
  EvenOddPrecNEFDWLinOpArray* precLinOp(typename Base::State state, const Real& m_q) const override;
};
using EvenOddPrecNEFFermActArray = NEFFermAct<EvenOddPrecDWFermActBaseArray>;
using UnprecNEFFermActArray = NEFFermAct<UnprecDWFermActBaseArray>;

// Gets its coefficients from an approximation to the sign function with as many points as there
// are slices.
template <class Base> class ZoloNEFFermAct : public GenNEFFermAct<Base, ZoloNEFFermActParams>
{
public:
  using GenNEFFermAct<Base, ZoloNEFFermActParams>::GenNEFFermAct;
  void initCoeffs(multi1d<Real>& b5, multi1d<Real>& c5) const override;
};
using EvenOddPrecZoloNEFFermActArray = ZoloNEFFermAct<EvenOddPrecDWFermActBaseArray>;
using UnprecZoloNEFFermActArray = ZoloNEFFermAct<UnprecDWFermActBaseArray>;

// Even-odd only, yet it inherits unprecLinOp, which qprop needs for its operators on all sites.
class EvenOddPrecKNOFermActArray : public GenNEFFermAct<EvenOddPrecDWFermActBaseArray, EvenOddPrecKNOFermActArrayParams>
{
public:
  using GenNEFFermAct::GenNEFFermAct;
  // Takes b5 + c5 of each slice from the list and the common b5 - c5 from a5.
  void initCoeffs(multi1d<Real>& b5, multi1d<Real>& c5) const override;
};

// Each of these needs its DEFINE_FERMACT_5D in the source file, and its registerAll in the list of
// five-dimensional actions.
DECLARE_FERMACT_5D(EvenOddPrecNEFFermActArray)
DECLARE_FERMACT_5D(UnprecNEFFermActArray)
DECLARE_FERMACT_5D(EvenOddPrecZoloNEFFermActArray)
DECLARE_FERMACT_5D(UnprecZoloNEFFermActArray)
DECLARE_FERMACT_5D(EvenOddPrecKNOFermActArray)
} // namespace Kestrel
