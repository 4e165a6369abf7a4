// The kernel of a domain wall's transfer matrix, M = (b5 + c5) D_W (2 + (b5 - c5) D_W)^-1, in four dimensions.
#pragma once

#include "actions/ferm/invert/syssolver_cg_params.h"
#include "linearop.h"
#include "state.h"

namespace Kestrel {
// The denominator 2 + (b5 - c5) D_W of a transfer-matrix kernel, with the Wilson operator D_W.
class UnprecDWFTransfDenLinOp : public LinearOperator<LatticeFermion>
{
public:
  using LinearOperator::operator();
  UnprecDWFTransfDenLinOp(const Real& b5_minus_c5, const Handle<LinearOperator>& D_W)
      : b5_minus_c5(b5_minus_c5), D_W(D_W)
  {
  }
  const OrderedSubset& subset() const override { return all; }
  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;

private:
  const Real b5_minus_c5;
  const Handle<LinearOperator> D_W;
};

// Base of the operators with the transfer-matrix kernel M = (b5 + c5) D_W Den^-1, where Den = 2 + (b5 - c5) D_W. Every
// application solves with Den once and prints the iterations.
class UnprecDWFTransfLinOpBase : public UnprecLinearOperator<LatticeFermion>
{
public:
  void create(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& b5, const Real& c5,
              const SysSolverCGParams& invParam);
  const FermBC<LatticeFermion>& getFermBC() const override { return *fbc; }

protected:
  virtual const char* name() const = 0;
  // chi = (b5 + c5) D_W (Den^dag Den)^-1 rhs, where Den is the denominator of the kernel. The solve starts from x.
  void solveAndMultiply(LatticeFermion& chi, const LatticeFermion& rhs, LatticeFermion x) const;

  Real b5_plus_c5;
  Handle<LinearOperator<LatticeFermion>> D_W, Den;

private:
  SysSolverCGParams invParam;
  Handle<FermBC<LatticeFermion>> fbc;
};

class UnprecDWFTransfLinOp : public UnprecDWFTransfLinOpBase
{
public:
  using UnprecDWFTransfLinOpBase::operator();
  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;

private:
  const char* name() const override { return "UnprecDWFTransfLinOp"; }
};

// M^dag M for the transfer-matrix kernel M = (b5 + c5) D_W Den^-1 with Den = 2 + (b5 - c5) D_W. It takes one solve
// instead of two:
//   (b5 + c5)^2 gamma5 D_W (Den^dag Den)^-1 gamma5 D_W
class UnprecDWFTransfMdagMLinOp : public UnprecDWFTransfLinOpBase
{
public:
  using UnprecDWFTransfLinOpBase::operator();
  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus) const override;

private:
  const char* name() const override { return "UnprecDWFTransfMdagMLinOp"; }
};
} // namespace Kestrel
