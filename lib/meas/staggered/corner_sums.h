// Time-slice sums with staggered signs. Every such sign depends on the site's corner of its hypercube alone, so a field
// is summed once, corner by corner, for all of them.
#pragma once

#include "meas/staggered/stag_propShift_s.h"

#include <bit>

namespace Kestrel {
// A staggered sign: the factor `overall`, 1 or -1, times (-1)^n. n is the sum of the coordinates x_mu whose bit mu is
// set in dirs.
struct CornerSign
{
  int overall = 1;
  unsigned dirs = 0;

  constexpr double at(unsigned corner) const { return std::popcount(corner & dirs) % 2 ? -overall : overall; }
  constexpr CornerSign operator-() const { return {-overall, dirs}; }
  constexpr CornerSign operator*(CornerSign b) const { return {overall * b.overall, dirs ^ b.dirs}; }
};

// The staggered phases: alpha_mu is (-1)^(sum of x_nu over nu < mu), beta_mu is (-1)^(sum of x_nu over nu > mu).
namespace CornerSigns {
inline constexpr CornerSign one{};
inline constexpr CornerSign alpha0{1, 0b0000}, alpha1{1, 0b0001}, alpha2{1, 0b0011}, alpha3{1, 0b0111};
inline constexpr CornerSign beta0{1, 0b1110}, beta1{1, 0b1100}, beta2{1, 0b1000}, beta3{1, 0b0000};
} // namespace CornerSigns

// Sums tr a(x)^dag b(x) over time slices, separately for each corner of the hypercubes, so that any staggered sign can
// be applied afterwards. Time is direction 3. Collective.
class CornerSums
{
public:
  template <class T> CornerSums(const OLattice<T>& a, const OLattice<T>& b) : sums(8 * Layout::lattSize()[3])
  {
    sums = zero;
    Layout::forEachSite([&](int i, const Coords& x) {
      sums[8 * x[3] + cornerOf(x) % 8] += Complex(localInnerProduct(a.elem(i), b.elem(i)));
    });
    Wren::Internal::globalSum(&sums[0].elem(), sums.size());
  }

  // Returns the sum over each time slice with a staggered sign: sum_x sign(x) tr a(x)^dag b(x), where a and b are the
  // fields that the object was made from.
  multi1d<Complex> times(CornerSign sign) const
  {
    multi1d<Complex> slices(sums.size() / 8);
    slices = zero;
    for (int k = 0; k < sums.size(); ++k) slices[k / 8] += sign.at(k % 16) * sums[k];
    return slices;
  }

private:
  multi1d<Complex> sums; // at 8 t + the spatial corner
};
} // namespace Kestrel
