// The continued fraction of H = gamma5 M for any four-dimensional operator M, with the exact sign on low modes of H.
#pragma once

#include "contfrac5d_linop_array_w.h"

namespace Kestrel {
// The parts of an overlap operator: the kernel M, the sign function's continued fraction, and low modes of gamma5 M.
struct KernelContinuedFraction
{
  Handle<DiffLinearOperator<LatticeFermion>> kernelOp; // M
  Handle<FermBC<LatticeFermion>> fermBC;
  Real quarkMass;
  ContinuedFraction cf;
  multi1d<LatticeFermion> eigVec;
  std::vector<double> eigValFunc; // the signs of the eigenvalues of eigVec
};

class UnprecContFrac5DLinOpBase : public UnprecLinearOperatorArray<LatticeFermion>
{
public:
  int size() const override { return parts.cf.size(); }
  const FermBC<LatticeFermion>& getFermBC() const override { return *parts.fermBC; }

protected:
  explicit UnprecContFrac5DLinOpBase(KernelContinuedFraction parts) : parts(std::move(parts)) {}

  // chi = (M.X + M.Y H) psi, where H = gamma5 kernelOp. M.X may mix slices of the fifth dimension, M.Y must not.
  void apply(Field& chi, const SlicePencil& M, const Field& psi) const;
  // ds_u = the derivative of chi^dag (M.X + M.Y H) psi by the links, where H = gamma5 kernelOp. The slice matrix M.Y
  // must be diagonal.
  void force(GaugeField& ds_u, const Field& chi, const SlicePencil& M, const Field& psi, PlusMinus isign) const;
  void refuseLowModes(const std::string& message) const;

  const KernelContinuedFraction parts;
};

// The Hermitian continued-fraction operator on all sites, for any kernel, with exact signs on low modes.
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

// The Hermitian Pauli-Villars operator of the continued fraction, on all sites. Applying it ends the run if the state
// holds low modes of the kernel.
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

// A non-Hermitian form of the five-dimensional overlap operator. Where the Hermitian one has gamma5 M with the kernel
// M, it has M on even slices and M^dag on odd ones. Ends the run if the state holds low modes of the kernel.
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
