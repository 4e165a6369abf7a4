// What the staggered meson correlators share: a table of correlators with their names, and how it is written.
#pragma once

#include "meas/staggered/stag_propShift_s.h"

namespace Kestrel {
class staggered_hadron_corr
{
public:
  virtual ~staggered_hadron_corr() = default;

  // Computes the correlators from the propagators that start at the corners 0 to 7 of a hypercube. j_decay has to be 3,
  // the direction of time. Only a staggered_cube_mesons can do this; classes that take two propagators have a compute()
  // of their own.
  virtual void compute(const multi1d<LatticeStaggeredPropagator>& props, int j_decay) = 0;

  // Writes the real parts of the correlators, with time counted from t_source.
  void dump(int t_source, XMLWriter& xml_out) const;

  LatticeStaggeredPropagator shift_deltaProp(const multi1d<int>& delta, const LatticeStaggeredPropagator& src) const;

protected:
  // Keeps a reference to the links u, which have to outlive the object.
  staggered_hadron_corr(int t_length, int no_elem, const GaugeField& u, Stag_shift_option type_of_shift,
                        const std::string& outer_tag, const std::string& inner_tag);

  static void requireTimeDirection(const std::string& caller, int j_decay);

  multi2d<Complex> corr; // by correlator and time slice
  multi1d<std::string> tag_names;

private:
  const std::string outer_tag, inner_tag;
  const GaugeField& u;
  const int t_length;
  const Stag_shift_option type_of_shift;
};
} // namespace Kestrel
