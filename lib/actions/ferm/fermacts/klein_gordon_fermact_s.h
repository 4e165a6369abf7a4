// "KLEIN_GORDON": a scalar in the fundamental representation, solved on all sites by the inverter that the input names.
#pragma once

#include "actions/ferm/linop/klein_gordon_linop_s.h"
#include "actions/ferm/linop/mdagm_linop.h"
#include "fermact_env.h"
#include "io/members.h"
#include "stagtype_fermact.h"

namespace Kestrel {
// The fields are described once, in members, which serves for reading and for writing.
struct KleinGordonFermActParams
{
  KleinGordonFermActParams() = default;
  // Here the constructor calls read. That read must fill the object in place: if it built a new
  // one from the XML, as the read of other parameter types does, the two would call each other
  // without end.
  KleinGordonFermActParams(XMLReader& xml, const std::string& path) { read(xml, path, *this); }

  Real Mass = 0;
  AnisoParam_t anisoParam;

  void members(Members& m)
  {
    m.required("Mass", Mass);
    // Reading always looks for the group, which may be absent. Writing includes it only if anisoP
    // is set, so isotropic parameters are written as Mass alone.
    if (m.reading() || anisoParam.anisoP) m.optional("AnisoParam", anisoParam);
  }
};

class KleinGordonFermAct : public UnprecStaggeredTypeFermAct
{
public:
  KleinGordonFermAct(const Handle<CreateFermState<Fermion>>& creator, const KleinGordonFermActParams& param)
      : creator(creator), param(param)
  {
  }

  KleinGordonLinOp* linOp(State state) const override
  {
    return new KleinGordonLinOp(state, param.Mass, param.anisoParam);
  }
  // Makes a fresh operator at each call and wraps it as M^dagger M, in a form that also gives the
  // derivative for forces.
  DiffLinearOperator<Fermion>* lMdagM(State state) const override { return new DiffMdagMLinOp<Fermion>(linOp(state)); }
  const CreateFermState<Fermion>& getCreateState() const override { return *creator; }
  Real getQuarkMass() const override { return param.Mass; }

private:
  const Handle<CreateFermState<Fermion>> creator;
  const KleinGordonFermActParams param;
};

DECLARE_FERMACT_STAGGERED(KleinGordonFermAct)
} // namespace Kestrel
