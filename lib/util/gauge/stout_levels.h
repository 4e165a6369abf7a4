// What the stout-smeared states share: their parameters, and the links after every step of smearing.
#pragma once

#include "boundcond.h"
#include "io/record_forms.h"

namespace Kestrel {
struct StoutFermStateParams
{
  Real rho = 0.0;     // the weight of every staple
  int n_smear = 0;    // the steps of smearing
  int orthog_dir = 3; // its links are neither smeared nor in staples; none if no direction has this number

  multi1d<bool> smearedDirections() const;
  multi2d<Real> stapleWeights() const;

  StoutFermStateParams() = default;
  StoutFermStateParams(XMLReader& xml, const std::string& path);
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

class StoutLevels
{
public:
  // Smears the links u. A boundary condition that fixes links is imposed before the first step and after each; any
  // other is not imposed.
  StoutLevels(const GaugeField& u, const StoutFermStateParams& params, const BoundCond<>& bc);

  const GaugeField& thin() const { return levels[0]; }
  const GaugeField& fat() const { return levels[levels.size() - 1]; }
  int steps() const { return levels.size() - 1; }

  // Turns F, the derivative of an action with respect to the smeared (fat) links, into the derivative with respect to
  // the original (thin) ones. With `console`, prints a line for every step.
  void fatForceToThin(GaugeField& F, const BoundCond<>& bc, bool console = false) const;

private:
  const multi1d<bool> mask;
  const multi2d<Real> rho;
  multi1d<GaugeField> levels;
};
} // namespace Kestrel
