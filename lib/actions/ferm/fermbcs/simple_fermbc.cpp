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

void read(XMLReader& xml, const std::string& path, SimpleFermBCParams& param)
{
  XMLReader group(xml, path);
  read(group, "boundary", param.boundary);
  requireSize("SimpleFermBCParams", "boundary", Nd, param.boundary.size());
}

void write(XMLWriter& xml, const std::string& path, const SimpleFermBCParams& param)
{
  if (path != ".") push(xml, path);
  write(xml, "FermBC", SimpleFermBCEnv::name);
  write(xml, "boundary", param.boundary);
  if (path != ".") pop(xml);
}

namespace {
template <class T> FermBC<T>* create(XMLReader& xml, const std::string& path)
{
  SimpleFermBCParams param;
  read(xml, path, param);
  return new SimpleFermBC<T>(Handle<GaugeBC<>>(new PeriodicGaugeBC), param.boundary);
}
} // namespace

const std::string SimpleFermBCEnv::name = "SIMPLE_FERMBC";

bool WilsonTypeSimpleFermBCEnv::registerAll()
{
  return registerKind<FermBCFactory<LatticeFermion>, create<LatticeFermion>>(name);
}

bool StaggeredTypeSimpleFermBCEnv::registerAll()
{
  return registerKind<FermBCFactory<LatticeStaggeredFermion>, create<LatticeStaggeredFermion>>(name);
}
} // namespace Kestrel
