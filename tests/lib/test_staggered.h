// What the tests of staggered quarks share.
#pragma once

#include "test_gauge.h"

#include "actions/ferm/fermacts/asqtad_fermact_s.h"
#include "actions/ferm/fermbcs/simple_fermbc.h"
#include "actions/ferm/fermstates/simple_fermstate.h"
#include "actions/ferm/invert/syssolver_cg_params.h"
#include "actions/ferm/qprop/solve_columns_s.h"
#include "actions/gauge/gaugebcs/periodic_gaugebc.h"
#include "support/fatal_cases.h"
#include "util/gauge/stag_phases_s.h"

using Quark = LatticeStaggeredFermion;
using Prop = LatticeStaggeredPropagator;
using State = Handle<FermState<Quark>>;

// Each call draws afresh, so two calls in one test give independent fields. The lattice has to be
// set before a lattice type is drawn.
template <class T> T noise()
{
  T f;
  gaussian(f);
  return f;
}

inline GaugeField unitGauge()
{
  GaugeField u(Nd);
  u = 1.0;
  return u;
}

// The factor for each direction multiplies the links that cross the boundary there: 1 is periodic,
// -1 antiperiodic, and 0 cuts them.
inline Handle<CreateFermState<Quark>> creatorWith(const Coords& boundary)
{
  const Handle<FermBC<Quark>> bc(new SimpleFermBC<Quark>(Handle<GaugeBC<>>(new PeriodicGaugeBC), toArray(boundary)));
  return Handle<CreateFermState<Quark>>(new CreateSimpleFermState<Quark>(bc));
}

inline AsqtadFermAct asqtad(double Mass, double u0 = 1, const Coords& boundary = {1, 1, 1, -1})
{
  AsqtadFermActParams param;
  param.Mass = Mass, param.u0 = u0;
  return {creatorWith(boundary), param};
}

// MaxCG has to exceed the number of iterations needed, because a solve that reaches it is fatal
// even if its last iteration converges.
inline StaggeredSolver solverOf(const AsqtadFermAct& S, const State& state, int MaxCG = 1000)
{
  SysSolverCGParams param;
  param.RsdCG = 1e-12, param.MaxCG = MaxCG;
  return StaggeredSolver(S.qprop(state, param));
}
// The temporary State owns what createState returns, and the solver is built from that same state.
inline StaggeredSolver solverOf(const AsqtadFermAct& S, const GaugeField& u, int MaxCG = 1000)
{
  return solverOf(S, State(S.createState(u)), MaxCG);
}
