/*
 * Applies five-dimensional overlap operators around a four-dimensional kernel, and computes the
 * forces of the Hermitian ones. The constructors move their input into parts and then build the
 * slice matrices from it. The Hermitian operators share apply() and force(), to which each hands
 * its own pencil. The first also corrects the last two slices for low modes before the boundary
 * condition is imposed; the others end the run if there are any.
 */
#include "unprec_ovlap_contfrac5d_linop_array_w.h"

#include "util/ferm/subspace.h"

namespace Kestrel {
namespace {
const std::string noModesInPV = "project in contfrac5d PV not supported";

double kernelFactor(const SlicePencil& M, int s) { return M.Y(SliceMatrix::plus, s, s); }
} // namespace

void UnprecContFrac5DLinOpBase::apply(Field& chi, const SlicePencil& M, const Field& psi) const
{
  // psi is still read slice by slice after chi has been written, so the two must be different
  // fields.
  M.X.apply(chi, psi, all);
  LatticeFermion Mpsi;
  for (int s = 0; s < size(); ++s)
    if (const double c = kernelFactor(M, s)) {
      (*parts.kernelOp)(Mpsi, psi[s], PLUS);
      chi[s] += c * (Gamma(15) * Mpsi);
    }
}

// H = gamma5 M = M^dag gamma5
void UnprecContFrac5DLinOpBase::force(GaugeField& ds_u, const Field& chi, const SlicePencil& M, const Field& psi,
                                      PlusMinus isign) const
{
  if (isign != PLUS && isign != MINUS) Wren_error_exit("unknown case");
  ds_u.resize(Nd);
  ds_u = zero;
  GaugeField term;
  for (int s = 0; s < size(); ++s)
    if (const double c = kernelFactor(M, s)) {
      // c is real, so it can move with gamma5 onto one field: PLUS uses (c gamma5 chi)^dag M psi,
      // MINUS uses chi^dag M^dag (c gamma5 psi).
      const LatticeFermion turned = c * (Gamma(15) * (isign == PLUS ? chi : psi)[s]);
      parts.kernelOp->deriv(term, isign == PLUS ? turned : chi[s], isign == PLUS ? psi[s] : turned, isign);
      ds_u += term;
    }
  getFermBC().zero(ds_u);
}

void UnprecContFrac5DLinOpBase::refuseLowModes(const std::string& message) const
{
  if (parts.eigVec.size() > 0) abortRun(message);
}

UnprecOvlapContFrac5DLinOpArray::UnprecOvlapContFrac5DLinOpArray(KernelContinuedFraction given)
    : UnprecContFrac5DLinOpBase(std::move(given)), M(parts.cf.pencil(parts.quarkMass))
{
  WrenIO::cout << "LinOp isLastZeroP = " << int(parts.cf.isLastZeroP) << std::endl;
}

void UnprecOvlapContFrac5DLinOpArray::operator()(Field& chi, const Field& psi, PlusMinus) const
{
  apply(chi, M, psi);
  if (parts.eigVec.size() > 0) treatLowModes(chi, psi);
  getFermBC().modifyF(chi);
}

// Takes the modes out of the last slice's couplings and kernel, and gives them their signs.
void UnprecOvlapContFrac5DLinOpArray::treatLowModes(Field& chi, const Field& psi) const
{
  const int last = size() - 1, N = parts.eigVec.size();
  const double alpha = parts.cf.alpha.back();

  // With P the projector on the modes: low = P psi[last], and chi[last] += sgn(H) low - alpha P psi[last - 1].
  Coefficients kappa = overlaps(parts.eigVec, {psi[last], psi[last - 1]}, all);
  // The first N overlaps belong to psi[last], the next N to psi[last - 1]. With sign -1, alpha 0.5
  // and overlaps 2 and 4, the second becomes -1 * 2 - 0.5 * 4 = -4, while the first stays 2 for
  // low.
  for (int k = 0; k < N; ++k) kappa[N + k] = parts.eigValFunc[k] * kappa[k] - alpha * kappa[N + k];
  LatticeFermion low = zero;
  addCombinations({low, chi[last]}, kappa, parts.eigVec, all);

  // apply() has already added the full coupling to psi[last] and the full kernel term, so the
  // share of low is subtracted from both.
  chi[last - 1] -= alpha * low;
  if (const double c = kernelFactor(M, last)) {
    LatticeFermion Mlow;
    (*parts.kernelOp)(Mlow, low, PLUS);
    chi[last] -= c * (Gamma(15) * Mlow);
  }
}

void UnprecOvlapContFrac5DLinOpArray::deriv(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const
{
  // force() differentiates the plain pencil only, without the terms of treatLowModes().
  refuseLowModes("contfrac5d deriv - projection not supported");
  force(ds_u, chi, M, psi, isign);
}

UnprecOvlapContFrac5DPVLinOpArray::UnprecOvlapContFrac5DPVLinOpArray(KernelContinuedFraction given)
    : UnprecContFrac5DLinOpBase(std::move(given)), M(parts.cf.pauliVillars())
{
  WrenIO::cout << "LinOpPV isLastZeroP = " << int(parts.cf.isLastZeroP) << std::endl;
}

void UnprecOvlapContFrac5DPVLinOpArray::operator()(Field& chi, const Field& psi, PlusMinus) const
{
  refuseLowModes(noModesInPV);
  apply(chi, M, psi);
  getFermBC().modifyF(chi);
}

void UnprecOvlapContFrac5DPVLinOpArray::deriv(GaugeField& ds_u, const Field& chi, const Field& psi,
                                              PlusMinus isign) const
{
  refuseLowModes(noModesInPV);
  force(ds_u, chi, M, psi, isign);
}

UnprecOvlapContFrac5DNonHermOpArray::UnprecOvlapContFrac5DNonHermOpArray(KernelContinuedFraction given)
    : UnprecContFrac5DLinOpBase(std::move(given)), X(parts.cf.size())
{
  const int last = X.size() - 1;
  // Neighbouring slices couple with opposite signs: alpha[0] = 0.5 puts -0.5 at (0, 1) and 0.5 at
  // (1, 0).
  for (int s = 0; s < last; ++s) {
    X.add(s, s + 1, -parts.cf.alpha[s]);
    X.add(s + 1, s, parts.cf.alpha[s]);
  }
  X.add(last, last, massRatio(parts.quarkMass));
}

void UnprecOvlapContFrac5DNonHermOpArray::operator()(Field& chi, const Field& psi, PlusMinus isign) const
{
  refuseLowModes("project in non-Hermitian contfrac5d not supported");
  (isign == PLUS ? X : adjoint(X)).apply(chi, psi, all);
  LatticeFermion Mpsi;
  // MINUS gives M^dag on slice 0 and M on slice 1, which together with the adjoint of X makes the
  // adjoint of the whole operator.
  for (int s = 0; s < parts.cf.slicesWithKernel(); ++s) {
    (*parts.kernelOp)(Mpsi, psi[s], s % 2 ? opposite(isign) : isign);
    chi[s] += parts.cf.beta[s] * parts.cf.scale * Mpsi;
  }
}
} // namespace Kestrel
