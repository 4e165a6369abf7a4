/*
 * Builds the profile of a source that is a real standing wave over the lattice. It is a cosine
 * along t_dir times a product of cosines in space, averaged over the ways to assign the three
 * spatial momentum components to the directions. The parameters are checked when read, since
 * profile() indexes mom by direction.
 */
#include "meas/sources/mom_source_const.h"

#include "io/decay_axis.h"
#include "util/ft/plane_wave.h"

namespace Kestrel::MomWallQuarkSourceConstEnv {
void Params::members(Members& m)
{
  m.version(1, "Params: parameter version ");
  m.required("mom", mom);
  m.required("t_dir", t_dir);
  if (!m.reading()) return;
  if (mom.size() != Nd) abortRun(name + ": wrong size of mom array: expected length=" + std::to_string(Nd));
  checkDirection("t_dir", t_dir);
}

LatticeComplex profile(const Params& param)
{
  WrenIO::cout << "MomWall source" << std::endl;
  const int t = param.t_dir;
  // The three directions other than t_dir, in ascending order: t_dir = 3 gives 0, 1, 2 and t_dir =
  // 1 gives 0, 2, 3.
  const std::array space{0 + (t <= 0), 1 + (t <= 1), 2 + (t <= 2)};
  const PlaneWave inTime = planeWave(t, param.mom[t], 0);

  // The mean of exp(i q x) over the signs of the components is a product of cosines; that over their orders remains.
  LatticeComplex wave = zero;
  // Starts in ascending order, so the loop passes through all six permutations. Directions are
  // permuted, not momentum values, so equal components still give six terms and the division by 6
  // holds.
  std::array order = space;
  do {
    std::array<PlaneWave, 3> along;
    for (int l = 0; l < 3; ++l) along[l] = planeWave(space[l], param.mom[order[l]], 0);
    Layout::forEachSite([&](int i, const Coords& x) {
      double product = inTime[x[t]].real();
      for (int l = 0; l < 3; ++l) product *= along[l][x[space[l]]].real();
      wave.elem(i).elem().elem().real() += product;
    });
  } while (std::ranges::next_permutation(order).found);
  // With zero momentum each of the six products is 1, so the profile is 1 at every site.
  return wave / Real(6.0);
}

const std::string name = "MOMENTUM_VOLUME_SOURCE";
bool registerAll() { return registerProfileSource<SourceConst, Params>(name); }
} // namespace Kestrel::MomWallQuarkSourceConstEnv
