// The quark smearing "GAUGE_INV_GAUSSIAN".
#pragma once

#include "meas/smear/create_kind.h"
#include "meas/smear/gaus_smear.h"
#include "meas/smear/quark_smearing.h"

namespace Kestrel::GausQuarkSmearingEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  Real wvf_param = 0.0;  // the width
  int wvfIntPar = 0;     // steps
  int no_smear_dir = -1; // a number that is no direction excludes none

  KESTREL_RECORD_FORMS(Params)
  void members(Members& m)
  {
    m.echo("wvf_kind", name);
    m.required("wvf_param", wvf_param);
    m.required("wvfIntPar", wvfIntPar);
    m.required("no_smear_dir", no_smear_dir);
  }

  // Whether the smearing can be unstable: one step may multiply the roughest modes by less than -1.
  bool amplifies() const;
};

template <class T> class QuarkSmear : public QuarkSmearing<T>
{
public:
  explicit QuarkSmear(const Params& param) : param(param) {}

  void operator()(T& quark, const GaugeField& u) const override
  {
    gausSmear(u, quark, param.wvf_param, param.wvfIntPar, param.no_smear_dir);
    if (param.amplifies() && !std::isfinite(toDouble(norm2(quark))))
      throw name + ": the smeared field is not finite: wvf_param is too large for wvfIntPar";
  }

private:
  const Params param;
};

KESTREL_QUARK_CREATORS(QuarkSmearing, QuarkSmear);
} // namespace Kestrel::GausQuarkSmearingEnv
