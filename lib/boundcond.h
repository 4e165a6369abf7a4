// Boundary conditions: what happens to links, forces and fermions at the edges of the lattice.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// A boundary condition of the gauge links. It never changes, so that many objects can share it. Q is the type of the
// links, P that of a force on them.
template <class P = GaugeField, class Q = GaugeField> class BoundCond
{
public:
  virtual ~BoundCond() = default;

  virtual void modify(Q& u) const = 0;              // imposes the condition on the links
  virtual void zero(P& force) const = 0;            // clears the components that belong to links held fixed
  virtual bool nontrivialP() const = 0;             // true for the twisted and the Schroedinger-functional conditions
  virtual bool fixesLinks() const { return false; } // modify sets links to fixed values: it may be repeated
};

template <class P = GaugeField, class Q = GaugeField> class GaugeBC : public BoundCond<P, Q>
{
};

template <class T, class P = GaugeField, class Q = GaugeField> class FermBC : public BoundCond<P, Q>
{
public:
  // Imposes the boundary condition on the fermion psi.
  virtual void modifyF(T& psi) const = 0;
  // Imposes the boundary condition on psi, at least on the sites of s.
  virtual void modifyF(T& psi, const OrderedSubset& s) const = 0;
  virtual void modifyF(multi1d<T>& psi) const = 0;
  virtual void modifyF(multi1d<T>& psi, const OrderedSubset& s) const = 0;
};
} // namespace Kestrel
