// The fermion boundary condition that multiplies the links across the boundary by one integer for each direction.
#pragma once

#include "actions/ferm/fermbcs/periodic_fermbc.h"
#include "actions/gauge/gaugebcs/crossing_links.h"
#include "handle.h"
#include "io/record_forms.h"

namespace Kestrel {
struct SimpleFermBCParams
{
  multi1d<int> boundary; // by direction: 1 periodic, -1 antiperiodic, 0 Dirichlet

  KESTREL_RECORD_FORMS(SimpleFermBCParams)
  void members(Members& m);
};

// Ends the run unless a list in a boundary condition's parameters has the expected number of entries.
void requireSize(const std::string& record, const std::string& list, int expected, int size);

template <class T, class P = GaugeField, class Q = GaugeField> class SimpleFermBC : public LinkOnlyFermBC<T, P, Q>
{
public:
  SimpleFermBC(const Handle<GaugeBC<P, Q>>& gaugeBC, const multi1d<int>& boundary)
      : gaugeBC(gaugeBC), boundary(boundary)
  {
  }

  void modify(Q& u) const override
  {
    gaugeBC->modify(u);
    for (int mu = 0; mu < Nd; ++mu)
      if (boundary[mu] != 1) multiplyCrossingLinks(u[mu], mu, Real(boundary[mu]));
  }
  bool nontrivialP() const override { return false; }

private:
  const Handle<GaugeBC<P, Q>> gaugeBC;
  const multi1d<int> boundary;
};

namespace SimpleFermBCEnv {
extern const std::string name; // for all types of fermions
}
namespace WilsonTypeSimpleFermBCEnv {
using SimpleFermBCEnv::name;
FermBC<LatticeFermion>* createFermBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace WilsonTypeSimpleFermBCEnv
namespace StaggeredTypeSimpleFermBCEnv {
using SimpleFermBCEnv::name;
FermBC<LatticeStaggeredFermion>* createFermBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace StaggeredTypeSimpleFermBCEnv
} // namespace Kestrel
