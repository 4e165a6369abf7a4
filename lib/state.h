// States: the links as an operator sees them, that is a copy of the gauge field after its boundary condition.
#pragma once

#include "boundcond.h"
#include "handle.h"

namespace Kestrel {
// The links as an operator sees them: a copy of the gauge field with its boundary condition. P is the type of a force
// on the links, Q that of the links.
template <class P = GaugeField, class Q = GaugeField> class ConnectState
{
public:
  virtual ~ConnectState() = default;

  virtual const Q& getLinks() const = 0;
  virtual const BoundCond<P, Q>& getBC() const = 0;

  // Turns F, the derivative of an action with respect to the state's links, into the force on the links that the state
  // was made from.
  virtual void deriv(P& F) const
  {
    if (F.size() != Nd) throw std::string("F has wrong size");
    const Q& u = getLinks();
    for (int mu = 0; mu < Nd; ++mu) F[mu] = u[mu] * F[mu];
  }
};

template <class P = GaugeField, class Q = GaugeField> class GaugeState : public ConnectState<P, Q>
{
};

template <class T, class P = GaugeField, class Q = GaugeField> class FermState : public ConnectState<P, Q>
{
public:
  virtual Handle<FermBC<T, P, Q>> getFermBC() const = 0;
};

// Makes states: copies of a gauge field with its boundary condition. The caller owns each new state:
//   const Handle<FermState<LatticeFermion>> state(createState(u));
template <class P = GaugeField, class Q = GaugeField> class CreateState
{
public:
  virtual ~CreateState() = default;

  virtual ConnectState<P, Q>* operator()(const Q& u) const = 0;
  virtual const BoundCond<P, Q>& getBC() const = 0;
};

template <class P = GaugeField, class Q = GaugeField> class CreateGaugeState : public CreateState<P, Q>
{
public:
  GaugeState<P, Q>* operator()(const Q& u) const override = 0;
};

template <class T, class P = GaugeField, class Q = GaugeField> class CreateFermState : public CreateState<P, Q>
{
public:
  FermState<T, P, Q>* operator()(const Q& u) const override = 0;
  virtual Handle<FermBC<T, P, Q>> getFermBC() const = 0;
};
} // namespace Kestrel
