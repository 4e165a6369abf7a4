// The simple fermion boundary condition with phases that twist the quark fields around three directions.
#pragma once

#include "actions/ferm/fermbcs/periodic_fermbc.h"
#include "handle.h"
#include "io/record_forms.h"

namespace Kestrel {
struct TwistedFermBCParams
{
  multi1d<int> boundary;      // by direction: 1 periodic, -1 antiperiodic, 0 Dirichlet
  multi1d<Real> phases_by_pi; // three angles in units of pi, each once around the lattice
  multi1d<int> phases_dir;    // the direction of each angle

  KESTREL_RECORD_FORMS(TwistedFermBCParams)
  void members(Members& m);
};

// Ends the run unless there are three angles and three valid directions.
void requireTwists(const multi1d<Real>& phases_by_pi, const multi1d<int>& phases_dir);

template <class T> class TwistedFermBC : public LinkOnlyFermBC<T>
{
public:
  // Imposes the boundary condition `simple` on the links first, then the twist.
  TwistedFermBC(const Handle<FermBC<T>>& simple, const multi1d<Real>& phases_by_pi, const multi1d<int>& phases_dir)
      : simple(simple), phases_by_pi(phases_by_pi), phases_dir(phases_dir)
  {
    requireTwists(phases_by_pi, phases_dir);
  }

  void modify(GaugeField& u) const override
  {
    simple->modify(u);
    for (int i = 0; i < phases_dir.size(); ++i) {
      const int mu = phases_dir[i];
      const Real angle = phases_by_pi[i] * (twopi / 2 / Layout::lattSize()[mu]);
      u[mu] *= cmplx(cos(angle), sin(angle));
    }
  }
  bool nontrivialP() const override { return true; }

private:
  const Handle<FermBC<T>> simple;
  const multi1d<Real> phases_by_pi;
  const multi1d<int> phases_dir;
};

namespace WilsonTypeTwistedFermBCEnv {
extern const std::string name;
FermBC<LatticeFermion>* createFermBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace WilsonTypeTwistedFermBCEnv
} // namespace Kestrel
