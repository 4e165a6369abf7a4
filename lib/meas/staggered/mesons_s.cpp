/*
 * Builds meson correlators by contracting two staggered propagators on each time slice, with a
 * sign that depends on the corner of the hypercube. For the pions, scalars and vectors a constant
 * table lists the name, corner and sign of each correlator, and one shared compute() works through
 * the table that the class was made with. The local and the singlet pion have a single correlator
 * each and take two propagators instead of eight. compute() replaces earlier results and does not
 * add to them; dump() of the base class writes them afterwards.
 */
#include "meas/staggered/mesons_s.h"

#include "meas/staggered/corner_sums.h"

#include <optional>
#include <vector>

namespace Kestrel {
// The table of one meson class. The length of tastes sets the number of correlators, and its order
// is their order in the output.
struct MesonChannel
{
  struct Taste
  {
    const char* name;
    // From 0 to 7, or none. It is both the shift applied to props[0] and the index of the
    // propagator to pair it with.
    int corner;
    CornerSign sign;
  };
  // caller only starts the error messages, while the two tags go into the XML output.
  const char *caller, *outer_tag, *inner_tag;
  std::vector<Taste> tastes;
};

namespace {
using namespace CornerSigns;
// One bit a direction, so that a sum names a corner: x + z is 5 and y + z is 6. none lies outside
// that range and marks a row without a contraction.
constexpr int x = 1, y = 2, z = 4, none = -1; // corners

// clang-format off
const MesonChannel pions{"pions_s", "Pseudoscalar", "Pi", {
    {"gamma5_CROSS_gamma5",               0,         one},
    {"gamma5_CROSS_gamma0_gamma5",        x,         beta0},
    {"gamma5_CROSS_gamma1_gamma5",        y,         beta1},
    {"gamma5_CROSS_gamma2_gamma5",        z,         beta2},
    {"gamma3_gamma5_CROSS_gamma3_gamma5", 0,         -alpha3},
    {"gamma5_CROSS_gamma2_gamma3",        x + y,     -beta0 * beta1},
    {"gamma5_CROSS_gamma1_gamma3",        x + z,     -beta0 * beta2},
    {"gamma5_CROSS_gamma0_gamma3",        y + z,     -beta1 * beta2},
    {"gamma3_gamma5_CROSS_gamma1_gamma2", x,         -beta0 * alpha3},
    {"gamma3_gamma5_CROSS_gamma0_gamma2", y,         -beta1 * alpha3},
    {"gamma3_gamma5_CROSS_gamma0_gamma1", z,         -beta2 * alpha3},
    {"gamma5_CROSS_gamma3",               x + y + z, -beta0 * beta1 * beta2},
    {"gamma3_gamma5_CROSS_gamma2",        x + y,     beta0 * beta1 * alpha3},
    {"gamma3_gamma5_CROSS_gamma1",        x + z,     beta0 * beta2 * alpha3},
    {"gamma3_gamma5_CROSS_gamma0",        y + z,     beta1 * beta2 * alpha3},
    {"gamma3_gamma5_CROSS_one",           x + y + z, -alpha3 * beta0 * beta1 * beta2}}};

const MesonChannel scalars{"staggeredScalars", "Here_are_all_16_scalars", "Sc", {
    {"re_sc0",  0,         -alpha1 * beta0},
    {"re_sc1",  x,         alpha1},
    {"re_sc2",  y,         alpha2},
    {"re_sc3",  z,         alpha3},
    {"re_sc4",  0,         -beta0 * alpha1 * alpha3},
    {"re_sc5",  x + y,     beta0 * alpha2},
    {"re_sc6",  x + z,     beta0 * alpha3},
    {"re_sc7",  y + z,     beta1 * alpha3},
    {"re_sc8",  x,         -beta0 * beta2},
    {"re_sc9",  y,         -beta1 * beta2},
    {"re_sc10", z,         -one},
    {"re_sc11", x + y + z, -alpha1 * alpha2 * alpha3},
    {"re_sc12", x + y,     beta0 * beta1 * beta2},
    {"re_sc13", x + z,     beta0},
    {"re_sc14", y + z,     beta1},
    {"re_sc15", x + y + z, beta0 * beta1}}};

// M_VT has no corner, so compute() passes over it and its row keeps the zeros from the
// constructor.
const MesonChannel vectors{"vector_meson", "Vector_meson", "Vec", {
    {"gamma_x_CROSS_gamma_x", x,    alpha1},
    {"gamma_y_CROSS_gamma_y", y,    alpha1},
    {"gamma_z_CROSS_gamma_z", z,    alpha1},
    {"M_VT",                  none, one}}};
// clang-format on
} // namespace

staggered_cube_mesons::staggered_cube_mesons(const MesonChannel& channel, int t_length, const GaugeField& u,
                                             Stag_shift_option type_of_shift)
    : staggered_hadron_corr(t_length, channel.tastes.size(), u, type_of_shift, channel.outer_tag, channel.inner_tag),
      channel(channel)
{
  // Names and rows of corr share the index k with the table.
  for (int k = 0; k < tag_names.size(); ++k) tag_names[k] = channel.tastes[k].name;
}

void staggered_cube_mesons::compute(const multi1d<LatticeStaggeredPropagator>& props, int j_decay)
{
  // Has to come before the loop, which indexes props by corners up to 7.
  if (props.size() != 8)
    abortRun(std::string(channel.caller) +
             ": input quark props has the wrong number of elements. It should be 8 but is " +
             std::to_string(props.size()));
  requireTimeDirection(channel.caller, j_decay);

  // Each entry is filled when its corner first comes up. In the pion table, row 1 makes the sums
  // for corner x and row 8 uses them again with another sign, so 16 rows take 8 shifts.
  std::optional<CornerSums> sums[8]; // two tastes share a corner
  for (int k = 0; k < tag_names.size(); ++k) {
    const auto& [name, c, sign] = channel.tastes[k];
    // Has to come before sums[c], since none is -1.
    if (c == none) continue;
    // The propagator from corner 0 is shifted by c and paired with the one that started at c, so
    // props has to be ordered by corner number.
    if (!sums[c]) sums[c].emplace(shift_deltaProp(cornerVector(c), props[0]), props[c]);
    corr[k] = sums[c]->times(sign);
  }
}

staggered_pions::staggered_pions(int t_length, const GaugeField& u, Stag_shift_option type_of_shift)
    : staggered_cube_mesons(pions, t_length, u, type_of_shift)
{
}

staggered_scalars::staggered_scalars(int t_length, const GaugeField& u, Stag_shift_option type_of_shift)
    : staggered_cube_mesons(scalars, t_length, u, type_of_shift)
{
}

vector_meson::vector_meson(int t_length, const GaugeField& u, Stag_shift_option type_of_shift)
    : staggered_cube_mesons(vectors, t_length, u, type_of_shift)
{
}

staggered_local_pion::staggered_local_pion(int t_length, const GaugeField& u, Stag_shift_option type_of_shift)
    : staggered_hadron_corr(t_length, 1, u, type_of_shift, "Pseudoscalar", "Pi")
{
  tag_names[0] = "gamma5_CROSS_gamma5";
}

void staggered_local_pion::compute(const LatticeStaggeredPropagator& prop1, const LatticeStaggeredPropagator& prop2,
                                   int j_decay)
{
  requireTimeDirection("pions_s", j_decay);
  // Both propagators are taken at the same site, so the links and the type of shift play no part.
  corr[0] = CornerSums(prop1, prop2).times(one);
}

staggered_pion_singlet::staggered_pion_singlet(int t_length, const GaugeField& u, Stag_shift_option type_of_shift)
    : staggered_hadron_corr(t_length, 1, u, type_of_shift, "SingletPseudoscalar", "Pi")
{
  tag_names[0] = "gamma5_CROSS_one";
}

void staggered_pion_singlet::compute(const LatticeStaggeredPropagator& prop1, const LatticeStaggeredPropagator& prop2,
                                     int j_decay)
{
  requireTimeDirection("pion_sing_s", j_decay);
  // Corner 15 is one link in each of the four directions. The shift of prop1 therefore crosses
  // time slices too, which the corners 0 to 7 of the tables do not.
  corr[0] = CornerSums(shift_deltaProp(cornerVector(15), prop1), prop2).times(beta0 * beta1 * beta2 * beta3);
}
} // namespace Kestrel
