/*
 * Creates the simple boundary condition for Wilson and staggered fermions through one shared
 * template. Both register under the same name, each in the factory of its own fermion type. The
 * size check also serves the parameters of other boundary conditions.
 */
#include "actions/ferm/fermbcs/simple_fermbc.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/gauge/gaugebcs/periodic_gaugebc.h"
#include "registration.h"

namespace Kestrel {
void requireSize(const std::string& record, const std::string& list, int expected, int size)
{
  if (size != expected)
    abortRun(record + ": Invalid size for " + list + ". Should be " + std::to_string(expected) + "  but is " +
             std::to_string(size));
}

void SimpleFermBCParams::members(Members& m)
{
  m.echo("FermBC", SimpleFermBCEnv::name);
  m.required("boundary", boundary);
  // SimpleFermBC::modify reads an entry for each direction, so a short list must end the run.
  // requireSize demands equality and is therefore called only for short lists: with Nd = 4, three
  // entries fail and five pass.
  if (m.reading() && boundary.size() < Nd) // more are ignored
    requireSize("SimpleFermBCParams", "boundary", Nd, boundary.size());
}

namespace {
template <class T> FermBC<T>* create(XMLReader& xml, const std::string& path)
{
  const SimpleFermBCParams param(xml, path);
  // No gauge condition is read from the XML; a periodic one fills the place that modify calls
  // first.
  return new SimpleFermBC<T>(Handle<GaugeBC<>>(new PeriodicGaugeBC), param.boundary);
}
} // namespace

const std::string SimpleFermBCEnv::name = "SIMPLE_FERMBC";

FermBC<LatticeFermion>* WilsonTypeSimpleFermBCEnv::createFermBC(XMLReader& xml, const std::string& path)
{
  return create<LatticeFermion>(xml, path);
}
bool WilsonTypeSimpleFermBCEnv::registerAll()
{
  return registerKind<FermBCFactory<LatticeFermion>, createFermBC>(name);
}

FermBC<LatticeStaggeredFermion>* StaggeredTypeSimpleFermBCEnv::createFermBC(XMLReader& xml, const std::string& path)
{
  return create<LatticeStaggeredFermion>(xml, path);
}
bool StaggeredTypeSimpleFermBCEnv::registerAll()
{
  return registerKind<FermBCFactory<LatticeStaggeredFermion>, createFermBC>(name);
}
} // namespace Kestrel
