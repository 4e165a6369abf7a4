#include "meas/smear/simple_quark_displacement.h"

#include "meas/smear/create_kind.h"
#include "meas/smear/displacement.h"
#include "meas/smear/quark_displacement.h"
#include "meas/smear/quark_fields.h"

namespace Kestrel::SimpleQuarkDisplacementEnv {
namespace {
template <class T> class QuarkDisplace : public QuarkDisplacement<T>
{
public:
  explicit QuarkDisplace(const Params& param) : param(param) {}

  void operator()(T& quark, const GaugeField& u, PlusMinus isign) const override
  {
    if (isign != PLUS && isign != MINUS) Wren_error_exit("illegal isign in QuarkDisplace");
    displacement(u, quark, isign * param.disp_length, param.disp_dir);
  }

private:
  const Params param;
};
} // namespace

const std::string name = "SIMPLE_DISPLACEMENT";
bool registerAll()
{
  return registerForQuarks([]<class T>() {
    return registerKind<QuarkDisplacementFactory<T>, createKind<QuarkDisplacement<T>, QuarkDisplace<T>, Params>>(name);
  });
}
} // namespace Kestrel::SimpleQuarkDisplacementEnv
