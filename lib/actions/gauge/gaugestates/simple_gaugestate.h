// The gauge state of links with a boundary condition.
#pragma once

#include "state.h"

namespace Kestrel {
// Holds its own copy of the links, so the caller's field stays without the boundary condition.
template <class P = GaugeField, class Q = GaugeField> class SimpleGaugeState : public GaugeState<P, Q>
{
public:
  SimpleGaugeState(const Handle<GaugeBC<P, Q>>& gaugeBC, const Q& links) : gaugeBC(gaugeBC), u(links)
  {
    // Here u is the member, already copied from links. It gets the condition exactly once, before
    // getLinks can hand it out.
    gaugeBC->modify(u);
  }

  const Q& getLinks() const override { return u; }
  const BoundCond<P, Q>& getBC() const override { return *gaugeBC; }

private:
  const Handle<GaugeBC<P, Q>> gaugeBC;
  Q u;
};

// States made by one creator share its boundary condition through the handle.
template <class P = GaugeField, class Q = GaugeField> class CreateSimpleGaugeState : public CreateGaugeState<P, Q>
{
public:
  explicit CreateSimpleGaugeState(const Handle<GaugeBC<P, Q>>& gaugeBC) : gaugeBC(gaugeBC) {}

  // Pass links without the condition: those taken from a finished state would get it a second
  // time.
  SimpleGaugeState<P, Q>* operator()(const Q& u) const override { return new SimpleGaugeState<P, Q>(gaugeBC, u); }
  const BoundCond<P, Q>& getBC() const override { return *gaugeBC; }

private:
  const Handle<GaugeBC<P, Q>> gaugeBC;
};

namespace CreateSimpleGaugeStateEnv {
extern const std::string name;
CreateGaugeState<>* createCreator(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace CreateSimpleGaugeStateEnv
} // namespace Kestrel
