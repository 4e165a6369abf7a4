// Interpolating fields of baryons: three quark fields become complex fields.
#pragma once

#include "boundcond.h"
#include "meas/stochastic/operator_records.h"
#include "objectfactory.h"
#include "plusminus.h"
#include "util/ft/sftmom.h"

namespace Kestrel {
// T is a fermion. isign is MINUS at the source and PLUS at the sink.
template <class T> class BaryonOperator
{
public:
  using Lines = std::array<std::vector<T>, 3>; // the dilutions of three quarks
  using Orderings = multi1d<BaryonOperator_t::BaryonOperatorInsertion_t>;

  virtual ~BaryonOperator() = default;

  // All components, or one.
  virtual multi1d<LatticeComplex> operator()(const T& q1, const T& q2, const T& q3, PlusMinus isign) const = 0;
  virtual LatticeComplex operator()(const T& q1, const T& q2, const T& q3, int component, PlusMinus isign) const = 0;

  // The operator for every choice of one dilution from each line, in each of the orderings perms, summed over slices
  // with the phases; announce(o) is called before ordering o. Only the primary node is sure to get the numbers.
  // Here one by one: a kind that knows better overrides it.
  virtual Orderings project(Lines lines, const multi1d<multi1d<int>>& perms, PlusMinus isign, const SftMom& phases,
                            const std::function<void(int)>& announce) const;
};
extern template class BaryonOperator<LatticeFermion>;

// Keyed by the "BaryonOperatorType" of a group.
using BaryonOperatorFactory = Factory<BaryonOperator<LatticeFermion>, const GaugeField&>;
} // namespace Kestrel
