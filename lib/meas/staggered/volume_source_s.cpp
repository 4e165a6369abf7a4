/*
 * Fills a field with noise and, for the diluted kinds, moves the caller's counters on to the next
 * piece. No state is kept here: the counters refer to the caller's integers, so successive calls
 * must be given the same ones. Each diluted case fills the field with the present values before it
 * steps them. Z2NOISE and GAUSSIAN leave the counters alone.
 */
#include "meas/staggered/volume_source_s.h"

#include "meas/sources/z2_src.h"
#include "meas/staggered/dilute_gauss_src_s.h"

namespace Kestrel {
namespace {
struct Counter
{
  int& value;
  int period;
};

// As an odometer: the first is the fastest.
void step(std::initializer_list<Counter> counters)
{
  // A counter that wraps to 0 carries into the next one, and any other result ends the loop. With
  // periods 4 and 3, (3,0) is followed by (0,1), and (3,2) by (0,0). The assignment reaches the
  // caller because value is a reference.
  for (const auto& [value, period] : counters)
    if ((value = (value + 1) % period) != 0) return;
}
} // namespace

void fill_volume_source(LatticeStaggeredFermion& q, VolSrc volume_source, int t_length, int* src_slice, int* src_color,
                        int* src_parity, int* src_corner, int n, int mu)
{
  const Counter slice{*src_slice, t_length}, color{*src_color, Nc}, parity{*src_parity, 2}, corner{*src_corner, 16};
  switch (volume_source) {
  case Z2NOISE:
    return z2_src(q);
  case GAUSSIAN:
    return gaussian(q);
  case T_DILUTE_GAUSS:
    gaussian_on_timeslice(q, slice.value, mu);
    return step({slice});
  case C_DILUTE_GAUSS:
    gaussian_color_src(q, color.value);
    return step({color});
  case P_DILUTE_GAUSS:
    gaussian_on_parity(q, parity.value);
    return step({parity});
  case CT_DILUTE_GAUSS:
    gaussian_color_src_on_slice(q, color.value, slice.value, mu);
    // The order in the list matters: here all slices pass before the colour changes, whereas
    // PT_DILUTE_GAUSS goes through both parities before the slice changes.
    return step({slice, color});
  case CP_DILUTE_GAUSS:
    gaussian_color_src_on_parity(q, color.value, parity.value);
    return step({parity, color});
  case PT_DILUTE_GAUSS:
    gaussian_parity_src_on_slice(q, parity.value, slice.value, mu);
    return step({parity, slice});
  case MOD_T_DILUTE_GAUSS:
    gaussian_on_mod_timeslice(q, slice.value, mu, n);
    return step({slice});
  case CORNER_DILUTE_GAUSS:
    gaussian_on_corner(q, corner.value);
    return step({corner});
  case COR_DBL_T_DILUTE_GAUSS:
    gaussian_corner_on_dbl_slice(q, corner.value, slice.value, mu);
    return step({corner, slice});
  case COR_MOD_DBL_T_DILUTE_GAUSS:
    gaussian_corner_on_mod_dbl_slice(q, corner.value, slice.value, mu, n);
    return step({corner, slice});
  case C_MOD_T_DILUTE_GAUSS:
    gaussian_color_src_on_mod_slice(q, color.value, slice.value, mu, n);
    return step({slice, color});
  }
  // Every case above returns, so only a value without a case gets here.
  Wren_error_exit("Wrong type of volume source");
}

void write_out_source_type(XMLWriter& xml_out, VolSrc volume_source)
{
  if (volume_source <= C_MOD_T_DILUTE_GAUSS) write(xml_out, "Random_volume_source", volume_source);
}
} // namespace Kestrel
