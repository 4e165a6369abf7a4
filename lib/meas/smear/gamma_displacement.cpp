#include "meas/smear/gamma_displacement.h"

#include "meas/smear/create_kind.h"
#include "meas/smear/quark_displacement.h"
#include "meas/smear/quark_fields.h"

namespace Kestrel::GammaDisplacementEnv {
namespace {
template <class T> class QuarkDisplace : public QuarkDisplacement<T>
{
public:
  explicit QuarkDisplace(const Params& param) : gamma(param.gamma) {}
  void operator()(T& quark, const GaugeField&, PlusMinus) const override { quark = Gamma(gamma) * quark; }

private:
  const int gamma;
};
} // namespace

const std::string name = "GAMMA_INSERTION";
bool registerAll()
{
  return registerFor<LatticePropagator, LatticeFermion>([]<class T>() {
    return registerKind<QuarkDisplacementFactory<T>, createKind<QuarkDisplacement<T>, QuarkDisplace<T>, Params>>(name);
  });
}
} // namespace Kestrel::GammaDisplacementEnv
