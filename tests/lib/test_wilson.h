// Fermion fields and states for the tests of operators, solvers and propagators.
#pragma once

#include "test_gauge.h"

#include "actions/ferm/fermbcs/simple_fermbc.h"
#include "actions/ferm/fermstates/simple_fermstate.h"
#include "actions/gauge/gaugebcs/periodic_gaugebc.h"
#include "support/fatal_cases.h"

using State = Handle<FermState<LatticeFermion>>;

// The values come from the global generator, so they depend on its seed and on the draws made
// before.
inline LatticeFermion randomFermion()
{
  LatticeFermion psi;
  gaussian(psi);
  return psi;
}

inline multi1d<Real> realArray(std::initializer_list<double> values)
{
  multi1d<Real> array(values.size());
  std::copy(values.begin(), values.end(), array.begin());
  return array;
}

// A hop across the edge of the fourth direction takes the factor boundaryInTime: 1 is periodic, -1
// antiperiodic. The other directions and the gauge field stay periodic.
inline State stateOf(const GaugeField& u, int boundaryInTime = 1)
{
  const Handle<GaugeBC<>> periodic(new PeriodicGaugeBC);
  const Handle<FermBC<LatticeFermion>> bc(
      new SimpleFermBC<LatticeFermion>(periodic, toArray({1, 1, 1, boundaryInTime})));
  return State(new SimpleFermState<LatticeFermion>(bc, u));
}

inline XMLReader document(const std::string& text)
{
  std::istringstream stream(text);
  return XMLReader(stream);
}
