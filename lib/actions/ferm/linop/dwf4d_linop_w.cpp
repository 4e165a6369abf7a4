/*
 * Spreads a quark field over the walls, applies the five-dimensional operators, and reads the
 * result back from the walls. The overloads of applyFull and solveFull let one operator() serve
 * both kinds of operator: the even-odd kind eliminates the even sites, solves on the odd ones and
 * then recovers the even ones.
 */
#include "dwf4d_linop_w.h"

#include "actions/ferm/invert/invcg2.h"
#include "dwffld_w.h"

namespace Kestrel {
namespace {
using Field5 = multi1d<LatticeFermion>;
using Whole = LinearOperatorArray<LatticeFermion>;
using EvenOdd = EvenOddPrecLinearOperatorArray<LatticeFermion>;

void applyFull(const Whole& M, Field5& chi, const Field5& psi, PlusMinus isign) { M(chi, psi, isign); }
void applyFull(const EvenOdd& M, Field5& chi, const Field5& psi, PlusMinus isign) { M.unprecLinOp(chi, psi, isign); }

void solveNormal(const Whole& M, Field5& x, const Field5& b, const SysSolverCGParams& cg)
{
  if (InvCG2(M, b, x, cg.RsdCG, cg.MaxCG).n_count >= cg.MaxCG) Wren_error_exit("no convergence in the inverter");
}

// x = M^-1 b, or M^-dag b for MINUS, on the operator's sites. x holds where the solve starts.
void solve(const Whole& M, Field5& x, const Field5& b, PlusMinus isign, const SysSolverCGParams& cg)
{
  if (isign == PLUS) { // (M^dag M)^-1 M^dag b
    Field5 Mdagb = M.newField();
    M(Mdagb, b, MINUS);
    solveNormal(M, x, Mdagb, cg);
  } else { // M (M^dag M)^-1 b
    // Here x is the start for y = (M^dag M)^-1 b, not for the result M y.
    Field5 y = x;
    solveNormal(M, y, b, cg);
    M(x, y, PLUS);
  }
}

// The inverse of the full operator or of its adjoint, applied to b.
Field5 solveFull(const Whole& M, const Field5& b, PlusMinus isign, const SysSolverCGParams& cg)
{
  Field5 x = b;
  solve(M, x, b, isign, cg);
  return x;
}
Field5 solveFull(const EvenOdd& M, const Field5& b, PlusMinus isign, const SysSolverCGParams& cg)
{
  Field5 x = b, r = M.newField();
  // Forward step: x_e = M_ee^-1 b_e, and the right-hand side on the odd sites becomes b_o - M_oe
  // x_e.
  M.evenEvenInvLinOp(x, b, isign);
  M.oddEvenLinOp(r, x, isign);
  for (int s = 0; s < M.size(); ++s) r[s][rb[1]] = b[s] - r[s];
  // x_e is already used up in r and is computed anew below, so clearing x changes only where the
  // solve starts.
  if (isign == MINUS) x = zero;
  solve(M, x, r, isign, cg);
  M.evenOddLinOp(r, x, isign);
  for (int s = 0; s < M.size(); ++s) r[s][rb[0]] = b[s] - r[s];
  M.evenEvenInvLinOp(x, r, isign);
  return x;
}
} // namespace

template <class Operator>
void DWF4DLinOp<Operator>::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  if (isign != PLUS && isign != MINUS) Wren_error_exit("dwf4d: unknown isign");
  const Field5 b = toWalls(psi, D->size());
  Field5 a = D->newField();
  // The adjoint of PV^-1 D is D^dag PV^-dag, so MINUS solves first and applies D^dag afterwards.
  if (isign == PLUS) {
    applyFull(*D, a, b, PLUS);
    a = solveFull(*PV, a, PLUS, invParam);
  } else
    applyFull(*D, a, solveFull(*PV, b, MINUS, invParam), MINUS);
  chi = quarkAt(a, 0);
}

template class DWF4DLinOp<Whole>;
template class DWF4DLinOp<EvenOdd>;
} // namespace Kestrel
