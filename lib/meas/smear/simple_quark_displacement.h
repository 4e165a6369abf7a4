// The quark displacement by some hops along one direction.
#pragma once

#include "meas/smear/create_kind.h"
#include "meas/smear/displacement.h"
#include "meas/smear/quark_displacement.h"

namespace Kestrel::SimpleQuarkDisplacementEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  int disp_length = 0; // a negative one goes backward
  int disp_dir = 0;

  KESTREL_RECORD_FORMS(Params)
  void members(Members& m)
  {
    m.echo("DisplacementType", name);
    // Length and direction are both required here. The defaults above serve code that fills the
    // struct itself, such as the reader of version 1 parameters.
    m.required("disp_length", disp_length);
    m.required("disp_dir", disp_dir);
  }
};

template <class T> class QuarkDisplace : public QuarkDisplacement<T>
{
public:
  explicit QuarkDisplace(const Params& param) : param(param) {}

  void operator()(T& quark, const GaugeField& u, PlusMinus isign) const override
  {
    // The sign is used as a factor below, so another value would change the number of hops and not
    // just their sense.
    if (isign != PLUS && isign != MINUS) Wren_error_exit("illegal isign in QuarkDisplace");
    // With disp_length 3, PLUS asks for 3 hops forward and MINUS for 3 backward.
    displacement(u, quark, isign * param.disp_length, param.disp_dir);
  }

private:
  const Params param;
};

KESTREL_QUARK_CREATORS(QuarkDisplacement, QuarkDisplace);
} // namespace Kestrel::SimpleQuarkDisplacementEnv
