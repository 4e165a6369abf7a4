/*
 * Reads and writes the parameters of stout smearing, smears links repeatedly, and carries a force
 * back through the same steps. The constructor keeps the links before and after each step, since
 * fatForceToThin needs those before each step again, in reverse order. The same mask and weights
 * serve both ways.
 */
#include "util/gauge/stout_levels.h"

#include "util/gauge/stout_utils.h"
#include "util/gauge/unit_check.h"

namespace Kestrel {
multi1d<bool> StoutFermStateParams::smearedDirections() const
{
  multi1d<bool> mask(Nd);
  for (int mu = 0; mu < Nd; ++mu) mask[mu] = mu != orthog_dir;
  return mask;
}

multi2d<Real> StoutFermStateParams::stapleWeights() const
{
  multi2d<Real> weights(Nd, Nd);
  for (int mu = 0; mu < Nd; ++mu)
    for (int nu = 0; nu < Nd; ++nu) {
      // With orthog_dir = 3, weights[0][1] is rho, while weights[0][3] and weights[3][0] are zero.
      const bool none = mu == nu || mu == orthog_dir || nu == orthog_dir;
      weights[mu][nu] = none ? Real(0.0) : rho;
    }
  return weights;
}

StoutFermStateParams::StoutFermStateParams(XMLReader& xml, const std::string& path)
{
  try {
    XMLReader group(xml, path);
    read(group, "rho", rho);
    read(group, "n_smear", n_smear);
    // Both checks throw a std::string, so the catch below passes their text to abortRun.
    if (n_smear < 0) throw "n_smear should not be negative but is " + std::to_string(n_smear);
    if (n_smear > 65535) throw "n_smear " + std::to_string(n_smear) + " is too large: every step's links are kept";
    if (group.count("orthog_dir") == 1)
      read(group, "orthog_dir", orthog_dir);
    else
      WrenIO::cout << "Using Default value: orthog_dir = 3, spatial only smearing" << std::endl;
  } catch (const std::string& e) {
    abortRun("Failed to read stout action XML:" + e);
  }
}

void StoutFermStateParams::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  write(xml, "rho", rho);
  write(xml, "n_smear", n_smear);
  write(xml, "orthog_dir", orthog_dir);
  pop(xml);
}

StoutLevels::StoutLevels(const GaugeField& u, const StoutFermStateParams& params, const BoundCond<>& bc)
    : mask(params.smearedDirections()), rho(params.stapleWeights()), levels(params.n_smear + 1)
{
  levels[0] = u;
  if (bc.fixesLinks()) bc.modify(levels[0]);
  for (int k = 1; k < levels.size(); ++k) {
    Stouting::smear_links(levels[k - 1], levels[k], mask, rho);
    if (bc.fixesLinks()) bc.modify(levels[k]);
  }
  if (steps() > 0) requireFiniteLinks(fat(), "stout smearing");
}

void StoutLevels::fatForceToThin(GaugeField& F, const BoundCond<>& bc, bool console) const
{
  bc.zero(F);
  // With n_smear = 2, F is first taken from levels[2] to levels[1] using the links levels[1], then
  // to levels[0] using the links levels[0]. Without steps, F only passes through bc.zero above.
  for (int k = steps(); k > 0; --k) {
    if (console) WrenIO::cout << "Recursing level " << k << " to level " << k - 1 << std::endl;
    Stouting::deriv_recurse(F, mask, rho, levels[k - 1]);
    bc.zero(F);
  }
}
} // namespace Kestrel
