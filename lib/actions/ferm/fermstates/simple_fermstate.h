// The fermion state of links with a boundary condition.
#pragma once

#include "state.h"

namespace Kestrel {
// Links on which the boundary condition has been imposed once, at construction. Derived states
// rely on this and add only their own data.
template <class T, class P = GaugeField, class Q = GaugeField> class SimpleFermState : public FermState<T, P, Q>
{
public:
  SimpleFermState(const Handle<FermBC<T, P, Q>>& fermBC, const Q& links) : fermBC(fermBC), u(links)
  {
    // Works on the member u, since links is a const reference. Inside the constructor fermBC names
    // the parameter, which refers to the same object as the member.
    fermBC->modify(u);
  }

  const Q& getLinks() const override { return u; }
  const BoundCond<P, Q>& getBC() const override { return *fermBC; }
  Handle<FermBC<T, P, Q>> getFermBC() const override { return fermBC; }

private:
  // Keeps the boundary condition alive for as long as the state, so the reference from getBC() is
  // valid that long.
  const Handle<FermBC<T, P, Q>> fermBC;
  Q u;
};

// Makes any number of states that share one boundary condition through the handle.
template <class T, class P = GaugeField, class Q = GaugeField>
class CreateSimpleFermState : public CreateFermState<T, P, Q>
{
public:
  explicit CreateSimpleFermState(const Handle<FermBC<T, P, Q>>& fermBC) : fermBC(fermBC) {}

  // Each call makes a new state, whose constructor imposes the boundary condition on u.
  SimpleFermState<T, P, Q>* operator()(const Q& u) const override { return new SimpleFermState<T, P, Q>(fermBC, u); }
  const BoundCond<P, Q>& getBC() const override { return *fermBC; }
  Handle<FermBC<T, P, Q>> getFermBC() const override { return fermBC; }

private:
  const Handle<FermBC<T, P, Q>> fermBC;
};

namespace CreateSimpleFermStateEnv {
extern const std::string name;
CreateFermState<LatticeFermion>* createFerm(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace CreateSimpleFermStateEnv
namespace StaggeredCreateSimpleFermStateEnv {
extern const std::string name;
CreateFermState<LatticeStaggeredFermion>* createStag(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace StaggeredCreateSimpleFermStateEnv
} // namespace Kestrel
