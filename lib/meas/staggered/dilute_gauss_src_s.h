// Gaussian noise on a part of the lattice or of the colours, zero elsewhere. Whatever is kept, the random numbers go on
// by a whole field: of one complex number a site where a colour is named, else of three.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Fills a with Gaussian noise on the part that the function's name says: one colour, slice, parity or corner of the
// hypercubes. The rest is zero. A slice lies across the direction mu, a double slice s is the slices 2 s and 2 s + 1,
// and "mod" takes every n-th one.
void gaussian_color_src(LatticeStaggeredFermion& a, int color);
void gaussian_color_src_on_slice(LatticeStaggeredFermion& a, int color, int slice, int mu);
void gaussian_color_src_on_parity(LatticeStaggeredFermion& a, int color, int parity);
void gaussian_color_src_on_mod_slice(LatticeStaggeredFermion& a, int color, int slice, int mu, int n);
void gaussian_on_timeslice(LatticeStaggeredFermion& a, int slice, int mu);
void gaussian_on_mod_timeslice(LatticeStaggeredFermion& a, int slice, int mu, int n);
void gaussian_on_parity(LatticeStaggeredFermion& a, int parity);
void gaussian_parity_src_on_slice(LatticeStaggeredFermion& a, int parity, int slice, int mu);
void gaussian_on_corner(LatticeStaggeredFermion& a, int corner);
void gaussian_corner_on_dbl_slice(LatticeStaggeredFermion& a, int corner, int slice, int mu);
void gaussian_corner_on_mod_dbl_slice(LatticeStaggeredFermion& a, int corner, int slice, int mu, int n);
} // namespace Kestrel
