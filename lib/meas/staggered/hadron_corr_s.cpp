/*
 * Keeps a table of correlators, one row a correlator and one column a time slice, and writes it
 * with time counted from the source. The constructor sizes and zeroes the table, a derived class
 * fills corr and tag_names, and dump() then reads both. The links and the type of shift that the
 * object was made with decide how shift_deltaProp() moves a propagator.
 */
#include "meas/staggered/hadron_corr_s.h"

namespace Kestrel {
staggered_hadron_corr::staggered_hadron_corr(int t_length, int no_elem, const GaugeField& u,
                                             Stag_shift_option type_of_shift, const std::string& outer_tag,
                                             const std::string& inner_tag)
    : tag_names(no_elem), outer_tag(outer_tag), inner_tag(inner_tag), u(u), t_length(t_length),
      type_of_shift(type_of_shift)
{
  if (u.size() != Nd)
    abortRun("staggered_hadron_corr: input guage config has wrong number of dimensions " + std::to_string(u.size()));
  if (t_length != Layout::lattSize()[3])
    abortRun("staggered_hadron_corr: t_length " + std::to_string(t_length) + " is not the lattice's extent in time");
  corr.resize(no_elem, t_length);
  // A row that compute() does not fill is written as zeros.
  corr = zero;
}

void staggered_hadron_corr::requireTimeDirection(const std::string& caller, int j_decay)
{
  if (j_decay != 3) abortRun(caller + ": j_decay must be 3 for just now. It is " + std::to_string(j_decay));
}

void staggered_hadron_corr::dump(int t_source, XMLWriter& xml_out) const
{
  if (t_source < 0 || t_source >= t_length)
    abortRun("staggered_hadron_corr: t_source " + std::to_string(t_source) + " is no time slice");
  push(xml_out, outer_tag);
  for (int k = 0; k < tag_names.size(); ++k) {
    multi1d<Real> values(t_length);
    // With t_length 16 and t_source 12, entry 0 comes from slice 12 and entry 4 from slice 0. The
    // range check above keeps the index from going negative.
    for (int t = 0; t < t_length; ++t) values[t] = real(corr[k][(t + t_source) % t_length]);
    push(xml_out, tag_names[k]);
    write(xml_out, inner_tag, values);
    pop(xml_out);
  }
  pop(xml_out);
}

LatticeStaggeredPropagator staggered_hadron_corr::shift_deltaProp(const multi1d<int>& delta,
                                                                  const LatticeStaggeredPropagator& src) const
{
  switch (type_of_shift) {
  case NON_GAUGE_INVAR:
  case SYM_NON_GAUGE_INVAR:
    return shiftDeltaProp(delta, src, type_of_shift == SYM_NON_GAUGE_INVAR);
  case GAUGE_INVAR:
  case SYM_GAUGE_INVAR:
    return shiftDeltaPropCov(delta, src, u, type_of_shift == SYM_GAUGE_INVAR);
  }
  // Reached only by a value that no case names.
  abortUnsupportedShift(type_of_shift);
}
} // namespace Kestrel
