/*
 * Builds the phase as a product of four one-dimensional waves, looked up by the site's
 * coordinates, so the site loop only multiplies.
 */
#include "util/ft/single_phase.h"

#include "util/ft/plane_wave.h"

#include <array>
#include <string>

namespace Kestrel {
namespace {
void require(bool condition, const std::string& message)
{
  if (condition) return;
  abortRun("singlePhase: " + message);
}
} // namespace

LatticeComplex singlePhase(const multi1d<int>& t_srce, const multi1d<int>& mom, int j_decay)
{
  require(j_decay >= 0 && j_decay < Nd, "j_decay out of bounds");
  require(t_srce.size() == Nd, "t_srce not of size = " + std::to_string(Nd));
  require(mom.size() == Nd - 1, "mom not of size = " + std::to_string(Nd - 1));

  std::array<PlaneWave, Nd> wave;
  // component advances only outside j_decay, whose wave gets momentum 0. With j_decay = 1, mom[0],
  // mom[1] and mom[2] go to directions 0, 2 and 3.
  for (int mu = 0, component = 0; mu < Nd; ++mu)
    wave[mu] = planeWave(mu, mu == j_decay ? 0 : mom[component++], t_srce[mu]);
  LatticeComplex phase;
  Layout::forEachSite([&](int i, const Coords& x) {
    phase.elem(i) = scalar(scalar(wave[0][x[0]] * wave[1][x[1]] * wave[2][x[2]] * wave[3][x[3]]));
  });
  return phase;
}
} // namespace Kestrel
