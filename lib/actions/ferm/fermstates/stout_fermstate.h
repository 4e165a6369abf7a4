// The fermion states of stout-smeared links.
#pragma once

#include "state.h"
#include "util/gauge/stout_levels.h"

#include <optional>

namespace Kestrel {
// Stout-smeared links with a boundary condition, for operators that use no unsmeared links.
template <class T, class P = GaugeField, class Q = GaugeField> class StoutFermState : public FermState<T, P, Q>
{
public:
  // Smears the links and imposes the boundary condition. To be called once, on a new state.
  void create(const Handle<FermBC<T, P, Q>>& fbc, const StoutFermStateParams& params, const Q& links)
  {
    fermBC = fbc;
    u = levels.emplace(links, params, *fermBC).fat();
    fermBC->modify(u);
  }

  const Q& getLinks() const override { return u; }
  const BoundCond<P, Q>& getBC() const override { return *fermBC; }
  Handle<FermBC<T, P, Q>> getFermBC() const override { return fermBC; }

  void deriv(P& F) const override
  {
    P thin;
    fatForceToThin(F, thin);
    multiplyByLinks(thin, F);
  }

  // Returns the links before smearing. The boundary condition is not yet imposed on them, unless it holds links fixed,
  // as in the Schroedinger functional.
  const Q& getUnsmearedLinks() const { return levels->thin(); }

  // Turns the derivative of an action by the smeared links, F_fat, into the one by the unsmeared links, F_thin.
  void fatForceToThin(const P& F_fat, P& F_thin) const
  {
    F_thin = F_fat;
    fermBC->modify(F_thin);
    levels->fatForceToThin(F_thin, *fermBC);
  }

protected:
  void multiplyByLinks(const P& derivative, P& F) const
  {
    for (int mu = 0; mu < Nd; ++mu) F[mu] = getUnsmearedLinks()[mu] * derivative[mu];
  }

private:
  Handle<FermBC<T, P, Q>> fermBC;
  std::optional<StoutLevels> levels;
  Q u;
};

// Stout-smeared links for the SLIC operator, whose hopping term uses the unsmeared ones. deriv() takes the derivative
// of an action by the unsmeared links.
template <class T, class P = GaugeField, class Q = GaugeField> class SLICFermState : public StoutFermState<T, P, Q>
{
public:
  void deriv(P& F) const override { this->multiplyByLinks(F, F); }
};

// Makes states of stout-smeared links; State is StoutFermState or SLICFermState.
template <class T, class P, class Q, class State> class CreateSmearedFermState : public CreateFermState<T, P, Q>
{
public:
  CreateSmearedFermState(const Handle<FermBC<T, P, Q>>& fermBC, const StoutFermStateParams& params)
      : fermBC(fermBC), params(params)
  {
  }

  State* operator()(const Q& u) const override
  {
    auto state = std::make_unique<State>();
    state->create(fermBC, params, u);
    return state.release();
  }
  const BoundCond<P, Q>& getBC() const override { return *fermBC; }
  Handle<FermBC<T, P, Q>> getFermBC() const override { return fermBC; }

private:
  const Handle<FermBC<T, P, Q>> fermBC;
  const StoutFermStateParams params;
};
template <class T, class P = GaugeField, class Q = GaugeField>
using CreateStoutFermState = CreateSmearedFermState<T, P, Q, StoutFermState<T, P, Q>>;
template <class T, class P = GaugeField, class Q = GaugeField>
using CreateSLICFermState = CreateSmearedFermState<T, P, Q, SLICFermState<T, P, Q>>;

namespace CreateStoutFermStateEnv {
extern const std::string name;
CreateFermState<LatticeFermion>* createFerm(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace CreateStoutFermStateEnv
namespace CreateSLICFermStateEnv {
extern const std::string name;
CreateFermState<LatticeFermion>* createFerm(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace CreateSLICFermStateEnv
} // namespace Kestrel
