// The quark smearing "GAUGE_INV_GAUSSIAN".
#pragma once

#include "io/members.h"

namespace Kestrel::GausQuarkSmearingEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  Real wvf_param = 0.0;  // the width
  int wvfIntPar = 0;     // steps
  int no_smear_dir = -1; // a number that is no direction excludes none

  void members(Members& m)
  {
    m.echo("wvf_kind", name);
    m.required("wvf_param", wvf_param);
    m.required("wvfIntPar", wvfIntPar);
    m.required("no_smear_dir", no_smear_dir);
  }
};
} // namespace Kestrel::GausQuarkSmearingEnv
