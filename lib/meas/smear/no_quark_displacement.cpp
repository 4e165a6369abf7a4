#include "meas/smear/no_quark_displacement.h"

#include "meas/smear/quark_displacement.h"
#include "meas/smear/quark_fields.h"
#include "registration.h"

namespace Kestrel::NoQuarkDisplacementEnv {
namespace {
template <class T> class QuarkDisplace : public QuarkDisplacement<T>
{
  void operator()(T&, const GaugeField&, PlusMinus) const override {}
};
template <class T> QuarkDisplacement<T>* create(XMLReader&, const std::string&) { return new QuarkDisplace<T>; }
} // namespace

const std::string name = "NONE";
bool registerAll()
{
  return registerForQuarks([]<class T>() { return registerKind<QuarkDisplacementFactory<T>, create<T>>(name); });
}
} // namespace Kestrel::NoQuarkDisplacementEnv
