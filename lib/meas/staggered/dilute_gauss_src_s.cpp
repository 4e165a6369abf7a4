/*
 * Makes diluted Gaussian noise, which is zero outside a chosen set of sites. The functions
 * onParity, onCorner, onSlice and onEveryNthSlice return tests on coordinates; allColors and
 * oneColor fill the whole lattice and then let keep clear the sites that fail a test. The public
 * functions only combine these parts.
 */
#include "meas/staggered/dilute_gauss_src_s.h"

#include "meas/staggered/every_node.h"
#include "meas/staggered/stag_propShift_s.h"

namespace Kestrel {
namespace {
using Noise = LatticeStaggeredFermion;

// --- Sets of sites ---

auto onParity(int parity)
{
  // Coordinates are not negative, so the remainder is 0 or 1, and any other parity selects no
  // site.
  return [=](const Coords& x) { return (x[0] + x[1] + x[2] + x[3]) % 2 == parity; };
}

auto onCorner(int corner)
{
  // The corner is converted once, when the set is made, to the numbering that cornerOf uses.
  return [c = deltaToPropIndex(cornerVector(corner))](const Coords& x) { return cornerOf(x) == c; };
}

void requireDirection(int mu)
{
  if (mu < 0 || mu >= Nd) Wren_error_exit("dimension out of bounds");
}

auto onSlice(int slice, int mu, int thickness = 1)
{
  requireDirection(mu);
  // The division groups neighbouring slices: with thickness 2, slice 3 holds the coordinates 6 and
  // 7.
  return [=](const Coords& x) { return x[mu] / thickness == slice; };
}

auto onEveryNthSlice(int slice, int mu, int n, int thickness = 1)
{
  requireDirection(mu);
  if (n == 0) abortRun("Diluted noise: src_seperation must not be 0");
  // Slices before the given one match too, since a negative multiple of n also has remainder 0:
  // slice 5 with n = 4 includes coordinate 1.
  return [=](const Coords& x) { return (x[mu] / thickness - slice) % n == 0; };
}

// --- Noise on the sites that are in all of some sets ---

template <class... Sets> void keep(Noise& a, const Sets&... in)
{
  Layout::forEachSite([&](int i, const Coords& x) {
    // A site must be in all the sets to survive.
    if (!(in(x) && ...)) zero_rep(a.elem(i));
  });
}

template <class... Sets> void allColors(Noise& a, const Sets&... in)
{
  // Noise is drawn before the cut, so from the same state of the random numbers the parts for
  // parity 0 and 1 add up to the undiluted field.
  gaussian(a);
  keep(a, in...);
}

template <class... Sets> void oneColor(Noise& a, int color, const Sets&... in)
{
  gaussian_color_src(a, color);
  keep(a, in...);
}

void announce(int slice) { printOnEveryNode("slice=" + std::to_string(slice)); }
} // namespace

void gaussian_color_src(Noise& a, int color)
{
  // Checked before the field is changed, since color is used as an unguarded index below.
  if (color < 0 || color >= Nc) abortRun("Diluted noise: there is no colour " + std::to_string(color));
  LatticeComplex z;
  gaussian(z);
  a = zero;
  forEachSite(all, [&](int i) { a.elem(i).elem(0).elem(color) = z.elem(i).elem().elem(); });
}

void gaussian_color_src_on_slice(Noise& a, int color, int slice, int mu) { oneColor(a, color, onSlice(slice, mu)); }

void gaussian_color_src_on_parity(Noise& a, int color, int parity) { oneColor(a, color, onParity(parity)); }

void gaussian_color_src_on_mod_slice(Noise& a, int color, int slice, int mu, int n)
{
  oneColor(a, color, onEveryNthSlice(slice, mu, n));
}

void gaussian_on_timeslice(Noise& a, int slice, int mu)
{
  // The set is built before allColors runs, so a bad mu ends the run before any noise is drawn.
  allColors(a, onSlice(slice, mu));
  announce(slice);
}

void gaussian_on_mod_timeslice(Noise& a, int slice, int mu, int n)
{
  allColors(a, onEveryNthSlice(slice, mu, n));
  announce(slice);
}

void gaussian_on_parity(Noise& a, int parity) { allColors(a, onParity(parity)); }

void gaussian_parity_src_on_slice(Noise& a, int parity, int slice, int mu)
{
  allColors(a, onParity(parity), onSlice(slice, mu));
}

void gaussian_on_corner(Noise& a, int corner) { allColors(a, onCorner(corner)); }

void gaussian_corner_on_dbl_slice(Noise& a, int corner, int slice, int mu)
{
  allColors(a, onCorner(corner), onSlice(slice, mu, 2));
}

void gaussian_corner_on_mod_dbl_slice(Noise& a, int corner, int slice, int mu, int n)
{
  // Here slice and n count pairs of slices: slice 1 with n = 4 keeps the coordinates 2, 3, 10, 11
  // and so on.
  allColors(a, onCorner(corner), onEveryNthSlice(slice, mu, n, 2));
}
} // namespace Kestrel
