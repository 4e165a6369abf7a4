// Staggered mesons. With G_c the propagator from corner c and S_c the shift to it, each is the time-slice sum of
//   sign(x) tr (S_c G_0)(x)^dag G_c(x).
#pragma once

#include "meas/staggered/hadron_corr_s.h"

namespace Kestrel {
struct MesonChannel; // a table of names, corners and signs

// The staggered mesons of one channel, from propagators that start at the eight corners of a spatial cube.
class staggered_cube_mesons : public staggered_hadron_corr
{
public:
  void compute(const multi1d<LatticeStaggeredPropagator>& props, int j_decay) override;

protected:
  staggered_cube_mesons(const MesonChannel& channel, int t_length, const GaugeField& u,
                        Stag_shift_option type_of_shift);

private:
  const MesonChannel& channel;
};

struct staggered_pions : staggered_cube_mesons // sixteen tastes
{
  staggered_pions(int t_length, const GaugeField& u, Stag_shift_option type_of_shift);
};
struct staggered_scalars : staggered_cube_mesons // sixteen tastes
{
  staggered_scalars(int t_length, const GaugeField& u, Stag_shift_option type_of_shift);
};
struct vector_meson : staggered_cube_mesons // three polarisations, and a row of zeros
{
  vector_meson(int t_length, const GaugeField& u, Stag_shift_option type_of_shift);
};

// The Goldstone pion from any two staggered propagators, without a shift or a staggered sign.
struct staggered_local_pion : staggered_hadron_corr
{
  staggered_local_pion(int t_length, const GaugeField& u, Stag_shift_option type_of_shift);
  void compute(const LatticeStaggeredPropagator& prop1, const LatticeStaggeredPropagator& prop2, int j_decay);
  void compute(const multi1d<LatticeStaggeredPropagator>&, int) override { Wren_abort(1); }
};

// The connected part of the taste-singlet pion, from the propagators that start at the corners 0 and 15 of a hypercube.
struct staggered_pion_singlet : staggered_hadron_corr
{
  staggered_pion_singlet(int t_length, const GaugeField& u, Stag_shift_option type_of_shift);
  void compute(const LatticeStaggeredPropagator& prop1, const LatticeStaggeredPropagator& prop2, int j_decay);
  void compute(const multi1d<LatticeStaggeredPropagator>&, int) override {}
};
} // namespace Kestrel
