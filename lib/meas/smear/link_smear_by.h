// A kind of link smearing is its parameters and one function.
#pragma once

#include "meas/smear/create_kind.h"
#include "meas/smear/link_smearing.h"

namespace Kestrel {
template <class Params, void smear(GaugeField&, const Params&)> class LinkSmearBy : public LinkSmearing
{
public:
  explicit LinkSmearBy(const Params& param) : param(param) {}
  void operator()(GaugeField& u) const override { smear(u, param); }

private:
  const Params param;
};
} // namespace Kestrel
