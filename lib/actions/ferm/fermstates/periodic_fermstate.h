// The fermion state of links as they are.
#pragma once

#include "actions/ferm/fermbcs/periodic_fermbc.h"
#include "actions/ferm/fermstates/simple_fermstate.h"

namespace Kestrel {
// Supplies a new periodic boundary condition to SimpleFermState, so links alone are enough to make
// one; the accessors are inherited.
template <class T, class P = GaugeField, class Q = GaugeField> class PeriodicFermState : public SimpleFermState<T, P, Q>
{
public:
  explicit PeriodicFermState(const Q& u)
      : SimpleFermState<T, P, Q>(Handle<FermBC<T, P, Q>>(new PeriodicFermBC<T, P, Q>), u)
  {
  }
};

// The boundary condition given to the base answers getBC() and getFermBC() of the creator. The
// states do not share it: each one makes its own.
template <class T, class P = GaugeField, class Q = GaugeField>
class CreatePeriodicFermState : public CreateSimpleFermState<T, P, Q>
{
public:
  CreatePeriodicFermState() : CreateSimpleFermState<T, P, Q>(Handle<FermBC<T, P, Q>>(new PeriodicFermBC<T, P, Q>)) {}

  // Overrides the base so that the result is a PeriodicFermState. The narrower return type is
  // allowed because that class derives from SimpleFermState.
  PeriodicFermState<T, P, Q>* operator()(const Q& u) const override { return new PeriodicFermState<T, P, Q>(u); }
};

namespace CreatePeriodicFermStateEnv {
extern const std::string name;
CreateFermState<LatticeFermion>* createFerm(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace CreatePeriodicFermStateEnv
namespace StaggeredCreatePeriodicFermStateEnv {
extern const std::string name;
CreateFermState<LatticeStaggeredFermion>* createStag(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace StaggeredCreatePeriodicFermStateEnv
} // namespace Kestrel
