// The version element of parameter records, and the conversion between quark mass and kappa.
#pragma once

#include "kestrel.h"

namespace Kestrel {
struct IO_version_t
{
  int version = 0;
};
void read(XMLReader& xml, const std::string& path, IO_version_t& param);

// Converts a quark mass to kappa = 1 / (2 (Nd + mass)).
Real massToKappa(const Real& mass);
// Converts kappa to the quark mass 1 / (2 kappa) - Nd. A kappa of 0 ends the run.
Real kappaToMass(const Real& kappa);
multi1d<Real> massToKappa(const multi1d<Real>& mass);
multi1d<Real> kappaToMass(const multi1d<Real>& kappa);
} // namespace Kestrel
