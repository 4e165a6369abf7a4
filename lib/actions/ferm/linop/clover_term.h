// The clover term with the diagonal of the Wilson matrix in it:
//   A(x) = 1 + 3 ff + m - sum over mu < nu of c_mu_nu gamma_mu gamma_nu F_mu_nu(x),
// where F is the field strength of mesField, ff the anisoFactor of the hops and c the getCloverCoeff of a plane.
#pragma once

#include "actions/ferm/fermacts/clover_fermact_params.h"
#include "clover_blocks.h"
#include "linearop.h"
#include "state.h"

namespace Kestrel {
// Base of the clover term A(x): computes its forces from the links and coefficients that a derived class supplies. A is
// Hermitian, so no member looks at isign.
class CloverTermBase : public DslashLinearOperator<LatticeFermion>
{
public:
  const OrderedSubset& subset() const override { return all; }
  std::uint64_t nFlops() const override { return 552; } // a site

  virtual void choles(int cb) = 0;            // replaces A by A^-1 on a checkerboard
  virtual double cholesDet(int cb) const = 0; // ln det A on cb, which choles has to have replaced last
  // B = Tr_spin(Gamma(mat) A) on checkerboard cb and zero elsewhere, with the clover term A. Gamma(mat) has to be a
  // product of two gammas, or 1; for 1, B comes out transposed.
  virtual void triacntr(LatticeColorMatrix& B, int mat, int cb) const = 0;
  virtual const GaugeField& getU() const = 0;
  virtual Real getCloverCoeff(int mu, int nu) const = 0;

  using DslashLinearOperator<LatticeFermion>::deriv;
  void deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;
  void deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign,
             int cb) const override;
  void derivTrLn(GaugeField& ds_u, PlusMinus isign, int cb) const; // derivative of ln det A on cb, after choles(cb)

  // Computes the upper minus the lower staple of U_mu in the mu-nu plane. Each is a sum over the corners of its
  // plaquette, with lambda inserted there. Only corners on checkerboard cb count.
  void deriv_loops(int mu, int nu, int cb, LatticeColorMatrix& ds_u_mu, const LatticeColorMatrix& lambda) const;

private:
  template <class SpinTrace> void derivOfTrace(GaugeField& ds_u, int cb, const SpinTrace& spinTrace) const;
};

class WrenCloverTerm : public CloverTermBase
{
public:
  WrenCloverTerm() = default; // to be created before use
  WrenCloverTerm(Handle<FermState<LatticeFermion>> state, const CloverFermActParams& param) { create(state, param); }
  void create(Handle<FermState<LatticeFermion>> state, const CloverFermActParams& param);

  // chi = A psi on checkerboard cb, with the clover term A and the boundary condition; chi may be psi.
  void apply(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, int cb) const override;
  const CloverBlocks& blocks() const { return triang; } // for operators that combine it with the hops

  void choles(int cb) override { chlclovms(siteLogDet, cb); }
  double cholesDet(int cb) const override;
  void triacntr(LatticeColorMatrix& B, int mat, int cb) const override;

  const FermBC<LatticeFermion>& getFermBC() const override { return *fbc; }
  const GaugeField& getU() const override { return state->getLinks(); }
  Real getCloverCoeff(int mu, int nu) const override;

  void makeClov(const multi1d<LatticeColorMatrix>& f, const Real& diag_mass);
  void chlclovms(LatticeReal& logdet, int cb); // logdet is zero on the other checkerboard

private:
  Handle<FermState<LatticeFermion>> state; // which never changes, so that its links need no copy
  Handle<FermBC<LatticeFermion>> fbc;
  CloverFermActParams param; // with the coefficients that getCloverCoeff returns
  LatticeReal siteLogDet = zero;
  bool factorized[2] = {};
  CloverBlocks triang;
};
} // namespace Kestrel
