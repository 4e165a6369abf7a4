#include "meas/hadron/simple_spin_insertion_w.h"

#include "meas/smear/create_kind.h"

namespace Kestrel::SimpleSpinInsertionEnv {
namespace {
using Prop = LatticePropagator;
using Ferm = LatticeFermion;
} // namespace

SpinInsertion<Prop>* leftSpinProp(XMLReader& xml, const std::string& path)
{
  return createKind<SpinInsertion<Prop>, LeftSpinInsert<Prop>, Params>(xml, path);
}

SpinInsertion<Prop>* rightSpinProp(XMLReader& xml, const std::string& path)
{
  return createKind<SpinInsertion<Prop>, RightSpinInsert<Prop>, Params>(xml, path);
}

SpinInsertion<Ferm>* leftSpinFerm(XMLReader& xml, const std::string& path)
{
  return createKind<SpinInsertion<Ferm>, LeftSpinInsert<Ferm>, Params>(xml, path);
}

bool registerAll()
{
  bool success = registerKind<SpinInsertionFactory<Prop>, leftSpinProp>("LEFT_GAMMA_INSERTION");
  success &= registerKind<SpinInsertionFactory<Prop>, rightSpinProp>("RIGHT_GAMMA_INSERTION");
  success &= registerKind<SpinInsertionFactory<Ferm>, leftSpinFerm>("GAMMA_INSERTION");
  return success;
}
} // namespace Kestrel::SimpleSpinInsertionEnv
