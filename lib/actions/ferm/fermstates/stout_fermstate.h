// The fermion states of stout-smeared links.
#pragma once

#include "state.h"
#include "util/gauge/stout_levels.h"

namespace Kestrel {
// An operator sees the smeared links only.
template <class T> class StoutFermState : public FermState<T>
{
public:
  StoutFermState(const Handle<FermBC<T>>& fermBC, const StoutFermStateParams& params, const GaugeField& links)
      : fermBC(fermBC), levels(links, params, *fermBC), u(levels.fat())
  {
    fermBC->modify(u);
  }

  const GaugeField& getLinks() const override { return u; }
  const BoundCond<>& getBC() const override { return *fermBC; }
  Handle<FermBC<T>> getFermBC() const override { return fermBC; }

  void deriv(GaugeField& F) const override
  {
    GaugeField thin;
    fatForceToThin(F, thin);
    multiplyByLinks(thin, F);
  }

  // Before smearing, without the boundary condition unless that fixes links.
  const GaugeField& getUnsmearedLinks() const { return levels.thin(); }

  // From the derivative of an action by getLinks() to that by getUnsmearedLinks().
  void fatForceToThin(const GaugeField& F_fat, GaugeField& F_thin) const
  {
    F_thin = F_fat;
    fermBC->modify(F_thin);
    levels.fatForceToThin(F_thin, *fermBC);
  }

protected:
  void multiplyByLinks(const GaugeField& derivative, GaugeField& F) const
  {
    for (int mu = 0; mu < Nd; ++mu) F[mu] = getUnsmearedLinks()[mu] * derivative[mu];
  }

private:
  const Handle<FermBC<T>> fermBC;
  const StoutLevels levels;
  GaugeField u;
};

// For the operator that also hops along the unsmeared links: its forces are by those, and it carries the part by the
// smeared links over itself.
template <class T> class SLICFermState : public StoutFermState<T>
{
public:
  using StoutFermState<T>::StoutFermState;
  void deriv(GaugeField& F) const override { this->multiplyByLinks(F, F); }
};

// State is one of the two above.
template <class T, class State> class CreateSmearedFermState : public CreateFermState<T>
{
public:
  CreateSmearedFermState(const Handle<FermBC<T>>& fermBC, const StoutFermStateParams& params)
      : fermBC(fermBC), params(params)
  {
  }

  State* operator()(const GaugeField& u) const override { return new State(fermBC, params, u); }
  const BoundCond<>& getBC() const override { return *fermBC; }
  Handle<FermBC<T>> getFermBC() const override { return fermBC; }

private:
  const Handle<FermBC<T>> fermBC;
  const StoutFermStateParams params;
};
template <class T> using CreateStoutFermState = CreateSmearedFermState<T, StoutFermState<T>>;
template <class T> using CreateSLICFermState = CreateSmearedFermState<T, SLICFermState<T>>;

namespace CreateStoutFermStateEnv {
extern const std::string name;
bool registerAll();
} // namespace CreateStoutFermStateEnv
namespace CreateSLICFermStateEnv {
extern const std::string name;
bool registerAll();
} // namespace CreateSLICFermStateEnv
} // namespace Kestrel
