#include "meas/hadron/no_spin_insertion.h"

#include "meas/hadron/spin_insertion.h"
#include "meas/smear/quark_fields.h"
#include "registration.h"

namespace Kestrel::NoSpinInsertionEnv {
namespace {
template <class T> class SpinInsert : public SpinInsertion<T>
{
  T operator()(const T& quark) const override { return quark; }
};
template <class T> SpinInsertion<T>* create(XMLReader&, const std::string&) { return new SpinInsert<T>; }
} // namespace

const std::string name = "NONE";
bool registerAll()
{
  return registerFor<LatticePropagator, LatticeFermion>(
      []<class T>() { return registerKind<SpinInsertionFactory<T>, create<T>>(name); });
}
} // namespace Kestrel::NoSpinInsertionEnv
