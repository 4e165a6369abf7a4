// The fermion boundary condition that imposes nothing.
#pragma once

#include "boundcond.h"

namespace Kestrel {
// Base of the fermion boundary conditions that change the links only and leave the fermions as they are.
template <class T, class P = GaugeField, class Q = GaugeField> class LinkOnlyFermBC : public FermBC<T, P, Q>
{
public:
  void zero(P&) const override {}
  void modifyF(T&) const override {}
  void modifyF(T&, const OrderedSubset&) const override {}
  void modifyF(multi1d<T>&) const override {}
  void modifyF(multi1d<T>&, const OrderedSubset&) const override {}
};

template <class T, class P = GaugeField, class Q = GaugeField> class PeriodicFermBC : public LinkOnlyFermBC<T, P, Q>
{
public:
  void modify(Q&) const override {}
  bool nontrivialP() const override { return false; }
};

namespace WilsonTypePeriodicFermBCEnv {
extern const std::string name;
FermBC<LatticeFermion>* createFermBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace WilsonTypePeriodicFermBCEnv
} // namespace Kestrel
