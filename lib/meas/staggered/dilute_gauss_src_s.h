// Gaussian noise on a part of the lattice or of the colours, zero elsewhere. Every function draws random numbers for
// the whole lattice: one complex number a site if it is given a colour, else three.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Fills one colour of a with Gaussian noise, and all else with zero.
void gaussian_color_src(LatticeStaggeredFermion& a, int color);
void gaussian_color_src_on_slice(LatticeStaggeredFermion& a, int color, int slice, int mu);
void gaussian_color_src_on_parity(LatticeStaggeredFermion& a, int color, int parity);
// Fills one colour of a with Gaussian noise on every n-th slice across mu, `slice` among them, and all else with zero.
void gaussian_color_src_on_mod_slice(LatticeStaggeredFermion& a, int color, int slice, int mu, int n);
void gaussian_on_timeslice(LatticeStaggeredFermion& a, int slice, int mu);
void gaussian_on_mod_timeslice(LatticeStaggeredFermion& a, int slice, int mu, int n);
void gaussian_on_parity(LatticeStaggeredFermion& a, int parity);
void gaussian_parity_src_on_slice(LatticeStaggeredFermion& a, int parity, int slice, int mu);
void gaussian_on_corner(LatticeStaggeredFermion& a, int corner);
// Fills one corner of every hypercube in a double slice with Gaussian noise, and all else with zero. The double slice
// has the coordinates 2 * slice and 2 * slice + 1 in direction mu.
void gaussian_corner_on_dbl_slice(LatticeStaggeredFermion& a, int corner, int slice, int mu);
void gaussian_corner_on_mod_dbl_slice(LatticeStaggeredFermion& a, int corner, int slice, int mu, int n);
} // namespace Kestrel
