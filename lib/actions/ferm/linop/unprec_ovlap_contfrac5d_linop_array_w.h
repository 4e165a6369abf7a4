// The continued fraction of H = gamma5 M for any four-dimensional operator M, with the exact sign on low modes of H.
#pragma once

#include "contfrac5d_linop_array_w.h"

namespace Kestrel {
// All that the three operators below are built from.
struct KernelContinuedFraction
{
  Handle<DiffLinearOperator<LatticeFermion>> kernelOp; // M
  Handle<FermBC<LatticeFermion>> fermBC;
  Real quarkMass;
  ContinuedFraction cf;
  multi1d<LatticeFermion> eigVec;
  std::vector<double> eigValFunc; // the signs of their eigenvalues
};

class UnprecContFrac5DLinOpBase : public UnprecLinearOperatorArray<LatticeFermion>
{
public:
  int size() const override { return parts.cf.size(); }
  const FermBC<LatticeFermion>& getFermBC() const override { return *parts.fermBC; }

protected:
  explicit UnprecContFrac5DLinOpBase(KernelContinuedFraction parts) : parts(std::move(parts)) {}

  // chi = (X + Y H) psi and its force, for a diagonal Y.
  void apply(Field& chi, const SlicePencil& M, const Field& psi) const;
  void force(GaugeField& ds_u, const Field& chi, const SlicePencil& M, const Field& psi, PlusMinus isign) const;
  void refuseLowModes(const std::string& message) const;

  const KernelContinuedFraction parts;
};

// Hermitian, as the next one.
class UnprecOvlapContFrac5DLinOpArray : public UnprecContFrac5DLinOpBase
{
public:
  explicit UnprecOvlapContFrac5DLinOpArray(KernelContinuedFraction given);
  using UnprecContFrac5DLinOpBase::operator();
  using UnprecContFrac5DLinOpBase::deriv;
  void operator()(Field& chi, const Field& psi, PlusMinus) const override;
  void deriv(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const override;

private:
  void treatLowModes(Field& chi, const Field& psi) const;
  const SlicePencil M;
};

// This one and the next take no low modes.
class UnprecOvlapContFrac5DPVLinOpArray : public UnprecContFrac5DLinOpBase
{
public:
  explicit UnprecOvlapContFrac5DPVLinOpArray(KernelContinuedFraction given);
  using UnprecContFrac5DLinOpBase::operator();
  using UnprecContFrac5DLinOpBase::deriv;
  void operator()(Field& chi, const Field& psi, PlusMinus) const override;
  void deriv(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const override;

private:
  const SlicePencil M;
};

// Without gamma5: M and M^dag take turns along the slices, and the couplings are antisymmetric.
class UnprecOvlapContFrac5DNonHermOpArray : public UnprecContFrac5DLinOpBase
{
public:
  explicit UnprecOvlapContFrac5DNonHermOpArray(KernelContinuedFraction given);
  using UnprecContFrac5DLinOpBase::operator();
  void operator()(Field& chi, const Field& psi, PlusMinus isign) const override;

private:
  SliceMatrix X;
};
} // namespace Kestrel
