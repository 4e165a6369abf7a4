// The four-dimensional overlap operators. Each is its formula around one application of the sign function, whose
// precision epsilon is relative to psi, and tells the console its iterations.
#pragma once

#include "actions/ferm/linop/sign_function.h"
#include "util/ferm/ischiral_w.h"

namespace Kestrel {
// Base of the overlap operators with a mass m. They apply the sign function eps(H) of a Hermitian kernel H.
class OverlapLinOp : public UnprecLinearOperator<LatticeFermion>
{
public:
  using UnprecLinearOperator<LatticeFermion>::operator();
  OverlapLinOp(const SignFunction& eps, const Handle<FermBC<LatticeFermion>>& fermBC, const Real& mass)
      : eps(eps), fermBC(fermBC), m(toDouble(mass))
  {
  }
  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const final
  {
    (*this)(chi, psi, isign, eps.RsdCG);
  }
  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, Real epsilon) const override = 0;
  const FermBC<LatticeFermion>& getFermBC() const final { return *fermBC; }

protected:
  const SignFunction eps;
  const Handle<FermBC<LatticeFermion>> fermBC;
  const double m;
};

// The overlap operator D = (1 + m) / 2 + (1 - m) / 2 gamma5 eps(H), with the sign function eps of a Hermitian kernel H.
class OverlapDiracLinOp : public OverlapLinOp
{
public:
  using OverlapLinOp::OverlapLinOp;
  using OverlapLinOp::operator();
  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, Real epsilon) const override;
};

// D^dag D for the overlap operator D on fields of one chirality, ichiral = 1 or -1, where one sign function is enough:
//   (1 + m^2) / 2 + (1 - m^2) / 4 (gamma5 + ichiral) eps(H).
// It is Hermitian: PLUS and MINUS do the same.
class OverlapChiralDdagD : public OverlapLinOp
{
public:
  using OverlapLinOp::operator();
  OverlapChiralDdagD(const SignFunction& eps, const Handle<FermBC<LatticeFermion>>& fermBC, const Real& mass,
                     Chirality ichiral)
      : OverlapLinOp(eps, fermBC, mass), ichiral(ichiral)
  {
  }
  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, Real epsilon) const override;

private:
  const Chirality ichiral;
};

// The operator gamma5 eps(H), with the sign function eps of a Hermitian kernel H.
class Gamma5SignLinOp : public LinearOperator<LatticeFermion>
{
public:
  explicit Gamma5SignLinOp(const SignFunction& eps) : eps(eps) {}
  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override
  {
    (*this)(chi, psi, isign, eps.RsdCG);
  }
  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, Real epsilon) const override;
  const OrderedSubset& subset() const override { return all; }

private:
  const SignFunction eps;
};
} // namespace Kestrel
