/*
 * Reads a boundary list, three phases and their directions, and puts the twist on top of a simple
 * condition. The twists are checked on reading and again in the constructor of TwistedFermBC, so
 * objects built without XML obey the same rules.
 */
#include "actions/ferm/fermbcs/twisted_fermbc.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermbcs/simple_fermbc.h"
#include "actions/gauge/gaugebcs/periodic_gaugebc.h"
#include "registration.h"

namespace Kestrel {
void TwistedFermBCParams::members(Members& m)
{
  m.echo("FermBC", WilsonTypeTwistedFermBCEnv::name);
  m.required("boundary", boundary);
  m.required("phases_by_pi", phases_by_pi);
  m.required("phases_dir", phases_dir);
  if (!m.reading()) return;
  // Longer lists fail here too, unlike in SimpleFermBCParams.
  requireSize("TwistedFermBCParams", "boundary", Nd, boundary.size());
  requireTwists(phases_by_pi, phases_dir);
}

void requireTwists(const multi1d<Real>& phases_by_pi, const multi1d<int>& phases_dir)
{
  requireSize("TwistedFermBCParams", "phases_by_pi", Nd - 1, phases_by_pi.size());
  requireSize("TwistedFermBCParams", "phases_dir", Nd - 1, phases_dir.size());
  // Each entry later indexes the links and the lattice size. The size checks come first, so that
  // this loop stays inside the list. A direction may be repeated, and its angles then add up: 0.5
  // twice gives pi, a factor of -1 around the lattice.
  for (int i = 0; i < Nd - 1; ++i)
    if (phases_dir[i] < 0 || phases_dir[i] >= Nd)
      abortRun("Invalid value in phases_dir, direction ", i, " should be between 0 and ", Nd - 1, " but is ",
               phases_dir[i]);
}

namespace WilsonTypeTwistedFermBCEnv {
FermBC<LatticeFermion>* createFermBC(XMLReader& xml, const std::string& path)
{
  const TwistedFermBCParams param(xml, path);
  const Handle<FermBC<LatticeFermion>> simple(
      new SimpleFermBC<LatticeFermion>(Handle<GaugeBC<>>(new PeriodicGaugeBC), param.boundary));
  return new TwistedFermBC<LatticeFermion>(simple, param.phases_by_pi, param.phases_dir);
}

const std::string name = "TWISTED_FERMBC";
bool registerAll() { return registerKind<FermBCFactory<LatticeFermion>, createFermBC>(name); }
} // namespace WilsonTypeTwistedFermBCEnv
} // namespace Kestrel
