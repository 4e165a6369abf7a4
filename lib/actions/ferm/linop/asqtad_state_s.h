// What the asqtad operators see of a gauge field.
#pragma once

#include "state.h"

namespace Kestrel {
class AsqtadHop;

// The links that asqtad operators use: plain, fat and triple ones, all with the boundary condition and staggered signs.
class AsqtadConnectStateBase : public FermState<LatticeStaggeredFermion>
{
public:
  virtual const GaugeField& getFatLinks() const = 0;
  virtual const GaugeField& getTripleLinks() const = 0;

  // Returns the hopping term, which all operators on this state share. The first call makes it, and is collective.
  const AsqtadHop& hop() const;

private:
  mutable Handle<AsqtadHop> kernel;
};

class AsqtadConnectState : public AsqtadConnectStateBase
{
public:
  AsqtadConnectState(const Handle<FermBC<LatticeStaggeredFermion>>& fbc, GaugeField u, GaugeField u_fat,
                     GaugeField u_triple)
      : fbc(fbc), u(std::move(u)), u_fat(std::move(u_fat)), u_triple(std::move(u_triple))
  {
  }

  const GaugeField& getLinks() const override { return u; }
  const GaugeField& getFatLinks() const override { return u_fat; }
  const GaugeField& getTripleLinks() const override { return u_triple; }
  const BoundCond<>& getBC() const override { return *fbc; }
  Handle<FermBC<LatticeStaggeredFermion>> getFermBC() const override { return fbc; }

private:
  const Handle<FermBC<LatticeStaggeredFermion>> fbc;
  const GaugeField u, u_fat, u_triple;
};
} // namespace Kestrel
