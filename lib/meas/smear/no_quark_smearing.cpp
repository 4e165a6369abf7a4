#include "meas/smear/no_quark_smearing.h"

#include "meas/smear/quark_fields.h"
#include "meas/smear/quark_smearing.h"
#include "registration.h"

namespace Kestrel::NoQuarkSmearingEnv {
namespace {
template <class T> class QuarkSmear : public QuarkSmearing<T>
{
  void operator()(T&, const GaugeField&) const override {}
};
template <class T> QuarkSmearing<T>* create(XMLReader&, const std::string&) { return new QuarkSmear<T>; }
} // namespace

const std::string name = "NONE";
bool registerAll()
{
  return registerForQuarks([]<class T>() { return registerKind<QuarkSmearingFactory<T>, create<T>>(name); });
}
} // namespace Kestrel::NoQuarkSmearingEnv
