/*
 * Makes a Z(N) noise field from a seed and keeps only the spins, colours and sites that the masks
 * select. The source calls dilutedNoise(), which checks the masks, draws the whole field and
 * passes it to dilute(). Noise is drawn before the masks apply, so sources that share a seed and N
 * but differ in masks are parts of the same field.
 */
#include "meas/sources/dilutezN_source_const.h"

#include "meas/smear/create_kind.h"
#include "meas/sources/zN_src.h"

#include <algorithm>

namespace Kestrel::DiluteZNQuarkSourceConstEnv {
namespace {
void check(const Dilution& param, const std::string& who = name)
{
  const auto require = [&](bool condition, const char* message) {
    if (!condition) abortRun(who + message);
  };
  // The sizes matter because keeps() reads Nd - 1 periods and as many residues from each entry of
  // the mask.
  require(param.spatial_mask_size.size() == Nd - 1, ": spatial mask size incorrect 1");
  require(param.spatial_mask.size() > 0, ": spatial mask incorrect 2");
  for (const multi1d<int>& site : param.spatial_mask) require(site.size() == Nd - 1, ": spatial mask incorrect 3");
  for (const int c : param.color_mask) require(c >= 0 && c < Nc, ": color mask incorrect 6");
  for (const int s : param.spin_mask) require(s >= 0 && s < Ns, ": spin mask incorrect 7");
  // The periods are divisors in keeps().
  for (const int period : param.spatial_mask_size) require(period != 0, ": spatial_mask_size should have no entry 0");
  if (param.j_decay < 0 || param.j_decay >= Nd) Wren_error_exit("dimension out of bounds");
}

bool keeps(const Dilution& param, const Coords& x)
{
  const auto matches = [&](const multi1d<int>& residue) {
    // The index k skips j_decay: with j_decay = 1, k = 0, 1, 2 stand for directions 0, 2, 3. With
    // period 2 and residue 1 a coordinate has to be odd; a residue equal to the period matches no
    // site.
    for (int k = 0; k < Nd - 1; ++k)
      if (x[k + (param.j_decay <= k)] % param.spatial_mask_size[k] != residue[k]) return false;
    return true;
  };
  // One matching entry is enough, so a repeated entry changes nothing.
  return x[param.j_decay] == param.t_source && std::ranges::any_of(param.spatial_mask, matches);
}
} // namespace

LatticeFermion dilute(const LatticeFermion& eta, const Dilution& param)
{
  check(param);
  LatticeFermion part = zero;
  Layout::forEachSite([&](int i, const Coords& x) {
    if (!keeps(param, x)) return;
    for (const int s : param.spin_mask)
      for (const int c : param.color_mask) part.elem(i).elem(s).elem(c) = eta.elem(i).elem(s).elem(c);
  });
  return part;
}

LatticeFermion dilutedNoise(const Dilution& param, const std::string& who)
{
  // Checked here first so that errors carry the caller's name; the check inside dilute() uses the
  // default one.
  check(param, who);
  Seed before;
  // The seed of the run is saved before it is replaced and put back after the draw, so later
  // random numbers do not depend on this source.
  RNG::savern(before);
  RNG::setrn(param.ran_seed);
  LatticeFermion eta;
  zN_src(eta, param.N);
  RNG::setrn(before);
  return dilute(eta, param);
}

template <class T> T SourceConst<T>::operator()(const GaugeField&) const
{
  WrenIO::cout << "Diluted random complex ZN source" << std::endl;
  return dilutedNoise(param, name);
}
template class SourceConst<LatticeFermion>;

const std::string name = "RAND_DILUTE_ZN_SOURCE";
bool registerAll()
{
  using T = LatticeFermion;
  constexpr auto createFerm = createKind<QuarkSourceConstruction<T>, SourceConst<T>, Params>;
  return registerKind<QuarkSourceConstructionFactory<T>, createFerm>(name);
}
} // namespace Kestrel::DiluteZNQuarkSourceConstEnv
