#include "meas/smear/gaus_quark_smearing.h"

#include "meas/smear/create_kind.h"
#include "meas/smear/gaus_smear.h"
#include "meas/smear/quark_fields.h"
#include "meas/smear/quark_smearing.h"

namespace Kestrel::GausQuarkSmearingEnv {
namespace {
template <class T> class QuarkSmear : public QuarkSmearing<T>
{
public:
  explicit QuarkSmear(const Params& param) : param(param) {}

  void operator()(T& quark, const GaugeField& u) const override
  {
    gausSmear(u, quark, param.wvf_param, param.wvfIntPar, param.no_smear_dir);
  }

private:
  const Params param;
};
} // namespace

const std::string name = "GAUGE_INV_GAUSSIAN";
bool registerAll()
{
  return registerForQuarks([]<class T>() {
    return registerKind<QuarkSmearingFactory<T>, createKind<QuarkSmearing<T>, QuarkSmear<T>, Params>>(name);
  });
}
} // namespace Kestrel::GausQuarkSmearingEnv
