// The fermion states of stout-smeared links.
#pragma once

#include "state.h"
#include "util/gauge/stout_levels.h"

#include <optional>

namespace Kestrel {
// An operator sees the smeared links only.
template <class T, class P = GaugeField, class Q = GaugeField> class StoutFermState : public FermState<T, P, Q>
{
public:
  // Fills a new state, once.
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

  // Before smearing, without the boundary condition unless that fixes links.
  const Q& getUnsmearedLinks() const { return levels->thin(); }

  // From the derivative of an action by getLinks() to that by getUnsmearedLinks().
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

// For the operator that also hops along the unsmeared links: its forces are by those, and it carries the part by the
// smeared links over itself.
template <class T, class P = GaugeField, class Q = GaugeField> class SLICFermState : public StoutFermState<T, P, Q>
{
public:
  void deriv(P& F) const override { this->multiplyByLinks(F, F); }
};

// State is one of the two above.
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
