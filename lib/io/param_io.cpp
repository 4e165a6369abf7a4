/*
 * Converts between quark mass and kappa, one value at a time or entry by entry, and reads a
 * record's version. With Nd = 4, mass 0 gives kappa 0.5 / 4 = 0.125, and kappa 0.125 gives back 1
 * / 0.25 - 4 = 0.
 */
#include "io/param_io.h"

namespace Kestrel {
void read(XMLReader& xml, const std::string& path, IO_version_t& param)
{
  XMLReader group(xml, path);
  read(group, "version", param.version);
}

Real massToKappa(const Real& mass) { return 0.5 / (Nd + toDouble(mass)); }
Real kappaToMass(const Real& kappa)
{
  if (toDouble(kappa) == 0) abortRun("Error: Kappa must not be 0");
  return 1.0 / (2.0 * toDouble(kappa)) - Nd;
}

static multi1d<Real> converted(const multi1d<Real>& values, Real (*convert)(const Real&))
{
  multi1d<Real> result(values.size());
  for (int i = 0; i < values.size(); ++i) result[i] = convert(values[i]);
  return result;
}

multi1d<Real> massToKappa(const multi1d<Real>& mass) { return converted(mass, massToKappa); }
multi1d<Real> kappaToMass(const multi1d<Real>& kappa) { return converted(kappa, kappaToMass); }
} // namespace Kestrel
