// Interpolating fields of baryons: three quark fields become complex fields.
#pragma once

#include "boundcond.h"
#include "meas/stochastic/operator_records.h"
#include "objectfactory.h"
#include "plusminus.h"
#include "util/ft/sftmom.h"

namespace Kestrel {
// Makes the interpolating field of a baryon from three quark fields. T is a fermion. isign is MINUS at the source and
// PLUS at the sink.
template <class T> class BaryonOperator
{
public:
  using Lines = std::array<std::vector<T>, 3>; // the dilutions of three quarks
  using Orderings = multi1d<BaryonOperator_t::BaryonOperatorInsertion_t>;

  virtual ~BaryonOperator() = default;

  // Joins three quark fields to the baryon's field at every site, and returns its components (for a nucleon, four
  // spins). isign is MINUS at the source and PLUS at the sink.
  virtual multi1d<LatticeComplex> operator()(const T& q1, const T& q2, const T& q3, PlusMinus isign) const = 0;
  // Joins three quark fields to one component of the baryon's field. isign is MINUS at the source, PLUS at the sink.
  virtual LatticeComplex operator()(const T& q1, const T& q2, const T& q3, int component, PlusMinus isign) const = 0;

  // Computes the baryon's field for every choice of three quarks, one from each list in `lines`, at all momenta and
  // slices. perms holds the orders in which to take the three lists, such as (1, 0, 2). announce(o) is called before
  // order number o. Only the primary node is sure to get the result.
  virtual Orderings project(Lines lines, const multi1d<multi1d<int>>& perms, PlusMinus isign, const SftMom& phases,
                            const std::function<void(int)>& announce) const;
};
extern template class BaryonOperator<LatticeFermion>;

// Makes a baryon operator from an XML group, by the group's "BaryonOperatorType".
using BaryonOperatorFactory = Factory<BaryonOperator<LatticeFermion>, const GaugeField&>;
} // namespace Kestrel
