// The derivatives of the clover term by the links.
#include "clover_term.h"

namespace Kestrel {
namespace {
using Matrix = LatticeColorMatrix;

// The path a b c with, in turn, l0 before it, l1 and l2 at its corners, and l3 behind it.
Matrix withInsertions(const Matrix& l0, const Matrix& a, const Matrix& l1, const Matrix& b, const Matrix& l2,
                      const Matrix& c, const Matrix& l3)
{
  const Matrix first = l0 * a + a * l1, last = l2 * c + c * l3, ab = a * b, bc = b * c;
  return first * bc + ab * last;
}
} // namespace

void CloverTermBase::deriv_loops(int mu, int nu, int cb, Matrix& ds_u_mu, const Matrix& lambda) const
{
  const GaugeField& u = getU();
  Matrix L = zero;
  L[rb[cb]] = lambda;
  const Matrix Lright = shift(L, FORWARD, mu), Lup = shift(L, FORWARD, nu), Lacross = shift(Lright, FORWARD, nu);
  const Matrix uUp = shift(u[mu], FORWARD, nu), vRight = shift(u[nu], FORWARD, mu);

  const Matrix upper = withInsertions(Lright, vRight, Lacross, adj(uUp), Lup, adj(u[nu]), L);
  const Matrix lower = withInsertions(Lacross, adj(vRight), Lright, adj(u[mu]), L, u[nu], Lup);
  ds_u_mu = upper - shift(lower, BACKWARD, nu);
}

// Of Tr(A X) on a checkerboard for a fixed X, given by spinTrace(mat) = Tr_spin(Gamma(mat) X).
template <class SpinTrace> void CloverTermBase::derivOfTrace(GaugeField& ds_u, int cb, const SpinTrace& spinTrace) const
{
  if (ds_u.size() != Nd) ds_u.resize(Nd);
  ds_u = zero;
  Matrix loops;
  for (int mu = 0; mu < Nd; ++mu)
    for (int nu = mu + 1; nu < Nd; ++nu) {
      const Matrix lambda = (getCloverCoeff(mu, nu) / 8.0) * spinTrace(1 << mu | 1 << nu);
      deriv_loops(mu, nu, cb, loops, lambda);
      ds_u[mu] -= loops;
      deriv_loops(nu, mu, cb, loops, lambda);
      ds_u[nu] += loops;
    }
  getFermBC().zero(ds_u);
}

void CloverTermBase::deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi, PlusMinus,
                           int cb) const
{
  derivOfTrace(ds_u, cb, [&](int mat) { return Matrix(traceSpin(outerProduct(Gamma(mat) * psi, chi))); });
}

void CloverTermBase::deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                           PlusMinus isign) const
{
  GaugeField odd;
  deriv(ds_u, chi, psi, isign, 0);
  deriv(odd, chi, psi, isign, 1);
  ds_u += odd;
}

void CloverTermBase::derivTrLn(GaugeField& ds_u, PlusMinus, int cb) const
{
  derivOfTrace(ds_u, cb, [&](int mat) {
    Matrix B;
    triacntr(B, mat, cb);
    return B;
  });
}
} // namespace Kestrel
