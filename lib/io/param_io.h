// The version element of parameter records, and the conversion between quark mass and kappa.
#pragma once

#include "kestrel.h"

namespace Kestrel {
struct IO_version_t
{
  int version = 0;
};
void read(XMLReader& xml, const std::string& path, IO_version_t& param);

// kappa = 1 / (2 (Nd + mass)). Converting a kappa of 0 ends the run.
Real massToKappa(const Real& mass);
Real kappaToMass(const Real& kappa);
multi1d<Real> massToKappa(const multi1d<Real>& mass);
multi1d<Real> kappaToMass(const multi1d<Real>& kappa);
} // namespace Kestrel
