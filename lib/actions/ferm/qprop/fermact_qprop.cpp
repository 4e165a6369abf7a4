/*
 * Turns an action's inverter into a solver of the full four-dimensional system for several columns
 * at once. The qprop methods build the operator and its inner solver and wrap them. FermActQprop
 * passes the sources on, masked where the boundary condition requires it; PrecFermActQprop calls
 * oddSource before the inner solve and complete after it. Both replace the inner solver's resid by
 * one computed with the full operator.
 */
#include "fermact_qprop.h"

#include "fermact.h"

#include <algorithm>

namespace Kestrel {
template <class T>
std::vector<SystemSolverResults_t> FermActQprop<T>::solveColumns(std::span<T> psi, std::span<const T> chi) const
{
  // Masks a copy and compares: a difference means that the source is nonzero where modifyF sets
  // zero.
  const auto reachesHeldSites = [this](const T& source) {
    T inside = source;
    bc->modifyF(inside);
    return toDouble(norm2(inside - source)) > 0;
  };
  // Only conditions that fix links hold fermions at zero. The copies take the solve beyond two propagators.
  std::vector<T> masked;
  // With no boundary condition, or one that fixes no links, the test stops before a copy is made.
  // One source that reaches held sites is enough to have them all copied.
  if (bc && bc->fixesLinks() && std::ranges::any_of(chi, reachesHeldSites)) masked.assign(chi.begin(), chi.end());
  for (T& source : masked) bc->modifyF(source);
  std::vector<SystemSolverResults_t> results = invM->solveColumns(psi, masked.empty() ? chi : masked);
  T r;
  for (std::size_t c = 0; c < chi.size(); ++c) {
    (*M)(r, psi[c], PLUS);
    // Compared with the caller's chi rather than the masked copy, so what was masked off adds to
    // resid.
    r -= chi[c];
    results[c].resid = sqrt(norm2(r));
  }
  return results;
}

// chi_o - D_oe A_ee^-1 chi_e
template <class T, class P, class Q> void PrecFermActQprop<T, P, Q>::oddSource(T& source, const T& chi) const
{
  T tmp;
  M->evenEvenInvLinOp(tmp, chi, PLUS);
  M->getFermBC().modifyF(tmp, rb[0]);
  M->oddEvenLinOp(source, tmp, PLUS);
  source[rb[1]] = chi - source;
  M->getFermBC().modifyF(source, rb[1]);
}

// psi_e = A_ee^-1 (chi_e - D_eo psi_o), where the boundary condition leaves fermions. Returns |M psi - chi|.
template <class T, class P, class Q> Real PrecFermActQprop<T, P, Q>::complete(T& psi, const T& chi) const
{
  T tmp;
  // On entry psi must hold the odd solution, since the even half is built from its hops.
  M->evenOddLinOp(tmp, psi, PLUS);
  tmp[rb[0]] = chi - tmp;
  M->evenEvenInvLinOp(psi, tmp, PLUS);
  M->getFermBC().modifyF(psi);

  M->unprecLinOp(tmp, psi, PLUS);
  tmp -= chi;
  return sqrt(norm2(tmp));
}

template <class T, class P, class Q>
std::vector<SystemSolverResults_t> PrecFermActQprop<T, P, Q>::solveColumns(std::span<T> psi,
                                                                           std::span<const T> chi) const
{
  // Working in groups bounds the number of odd sources that exist at a time.
  return inGroupsOf(columnsAtOnce(), psi, chi, [this](std::span<T> psi, std::span<const T> chi) {
    std::vector<T> sources(chi.size());
    for (std::size_t c = 0; c < chi.size(); ++c) oddSource(sources[c], chi[c]);
    std::vector<SystemSolverResults_t> results = invM->solveColumns(psi, sources);
    sources.clear(); // their memory serves the temporaries below
    for (std::size_t c = 0; c < chi.size(); ++c) results[c].resid = complete(psi[c], chi[c]);
    return results;
  });
}

template <class T, class P, class Q>
LinOpSystemSolver<T>* FermAct4D<T, P, Q>::invLinOp(Handle<LinearOperator<T>> M, const GroupXML_t& invParam) const
{
  return createFromGroup<LinOpSystemSolverFactory<T>>(invParam, M);
}

template <class T, class P, class Q>
SystemSolver<T>* FermAct4D<T, P, Q>::qprop(State state, const GroupXML_t& invParam) const
{
  const Handle<LinearOperator<T>> M(linOp(state));
  // Without the boundary condition FermActQprop would leave the sources unmasked.
  return new FermActQprop<T>(M, Handle<SystemSolver<T>>(invLinOp(M, invParam)), state->getFermBC());
}

template <class T, class P, class Q>
SystemSolver<T>* EvenOddPrecWilsonTypeFermAct<T, P, Q>::qprop(State state, const GroupXML_t& invParam) const
{
  const Handle<EvenOddPrecLinearOperator<T, P, Q>> M(linOp(state));
  return new PrecFermActQprop<T, P, Q>(M, Handle<LinOpSystemSolver<T>>(this->invLinOp(M, invParam)));
}

template class FermActQprop<LatticeFermion>;
template class FermActQprop<LatticeStaggeredFermion>;
template class PrecFermActQprop<LatticeFermion>;
template class FermAct4D<LatticeFermion>;
template class FermAct4D<LatticeStaggeredFermion>;
template class EvenOddPrecWilsonTypeFermAct<LatticeFermion>;
} // namespace Kestrel
