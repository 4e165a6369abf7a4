#include "meas/smear/simple_quark_displacement.h"

#include "meas/smear/displacement.h"
#include "meas/smear/quark_displacement.h"
#include "meas/smear/quark_fields.h"
#include "registration.h"

namespace Kestrel::SimpleQuarkDisplacementEnv {
void read(XMLReader& xml, const std::string& path, Params& param)
{
  XMLReader group(xml, path);
  read(group, "disp_length", param.disp_length);
  read(group, "disp_dir", param.disp_dir);
}

void write(XMLWriter& xml, const std::string& path, const Params& param)
{
  push(xml, path);
  write(xml, "DisplacementType", name);
  write(xml, "disp_length", param.disp_length);
  write(xml, "disp_dir", param.disp_dir);
  pop(xml);
}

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

template <class T> QuarkDisplacement<T>* create(XMLReader& xml, const std::string& path)
{
  Params param;
  read(xml, path, param);
  return new QuarkDisplace<T>(param);
}
} // namespace

const std::string name = "SIMPLE_DISPLACEMENT";
bool registerAll()
{
  return registerForQuarks([]<class T>() { return registerKind<QuarkDisplacementFactory<T>, create<T>>(name); });
}
} // namespace Kestrel::SimpleQuarkDisplacementEnv
