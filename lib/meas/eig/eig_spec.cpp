/*
 * Drives the single-vector minimiser Ritz() and the small-matrix diagonaliser SN_Jacob(). Two
 * drivers find the lowest eigenpairs, either vector by vector to full convergence, or in rounds of
 * short minimisations that each end with a rotation of the vectors in their span. The third turns
 * eigenpairs of a squared operator into those of the operator itself. The minimisations go through
 * the vectors in rising order, because each takes those before it as orthonormal.
 */
#include "meas/eig/eig_spec.h"

#include "meas/eig/ritz.h"
#include "meas/eig/sn_jacob.h"

namespace Kestrel {
namespace {
constexpr int maxSweeps = 50;

// The operator in the span of some vectors, as SN_Jacob takes it.
struct SubspaceMatrix
{
  // Applies A once to each vector and keeps only the elements with j < i, as a Hermitian matrix
  // needs no more. Element (j,i) lands at i(i-1)/2 + j: of the 6 for four vectors, (1,3) is
  // off[4].
  SubspaceMatrix(EigenOperator A, ConstVectorSet v) : diagonal(v.size()), off(v.size() * (v.size() - 1) / 2)
  {
    for (int i = 0, k = 0; i < v.size(); ++i) {
      const multi1d<LatticeFermion> Av = A(v[i]);
      const Coefficients column = overlaps(v.first(i + 1), {Av}, A.subset());
      diagonal[i] = column[i].real();
      for (int j = 0; j < i; ++j) off[k++] = toComplex(column[j]);
    }
  }
  multi1d<Real> diagonal;
  multi1d<Complex> off;
};

// The comparison is strict, so a limit of 0 is never met, not even by x = 0.
bool below(double x, const Real& limit) { return std::abs(x) < toDouble(limit); }
bool small(double error, const Real& lambda, const Real& RsdR, const Real& RsdA)
{
  return below(error, RsdA) || below(error, RsdR * fabs(lambda));
}
} // namespace

void EigSpecRitzCG(EigenOperator A, multi1d<Real>& lambda, VectorSet psi, int n_eig, int n_renorm, int n_min, int MaxCG,
                   const Real& RsdR, const Real& RsdA, const Real& RsdZero, bool ProjApsiP, int& n_cg_tot,
                   XMLWriter& xml_out)
{
  if (A.isArray()) WrenIO::cout << "EigSpecArray" << std::endl;
  push(xml_out, "EigSpecRitzCG");
  n_cg_tot = 0;
  for (int i = 1; i <= n_eig; ++i) {
    if (A.isArray()) WrenIO::cout << "Call ritz n=" << i << std::endl;
    Real &mu = lambda[i - 1], final_grad;
    int n_count;
    A.visit([&](const auto& A) {
      // n_max is the largest int, so that Ritz() does not return quietly with an unfinished
      // vector, on which the next ones would build: it converges, or ends the run after MaxCG.
      Ritz(A, mu, psi, i, RsdR, RsdA, RsdZero, n_renorm, n_min, std::numeric_limits<int>::max(), MaxCG, ProjApsiP,
           n_count, final_grad, false, 1.0, 1.0);
    });
    n_cg_tot += n_count;
    push(xml_out, "eval" + std::to_string(i));
    write(xml_out, "n_count", n_count);
    pop(xml_out);

    // The relative residual divides by mu, so it is printed only for eigenvalues that do not count
    // as zero.
    if (below(toDouble(mu), RsdZero))
      WrenIO::cout << "Evalue[" << i << "] = " << mu << " is considered zero" << std::endl;
    else {
      const Real eigen_norm = eigenResidual(A, mu, psi[i - 1]);
      WrenIO::cout << "Evalue[" << i << "]: eigen_norm = " << eigen_norm << " resid_rel = " << Real(eigen_norm / mu)
                   << "\n"
                   << std::endl;
    }
  }
  push(xml_out, "eValues");
  write(xml_out, "lambda", lambda);
  pop(xml_out);
  write(xml_out, "n_cg_tot", n_cg_tot);
  pop(xml_out);
}

void EigSpecRitzKS(EigenOperator A, multi1d<Real>& lambda_H, VectorSet psi, int n_eig, int n_dummy, int Nrenorm,
                   int MinKSIter, int MaxKSIter, int MaxKS, const Real& GammaFactor, int MaxCG, const Real& RsdR,
                   const Real& RsdA, const Real& RsdZero, bool ProjApsiP, int& n_cg_tot, int& n_KS, int& n_jacob_tot,
                   XMLWriter& xml_out)
{
  const int N = n_eig + n_dummy;
  if (lambda_H.size() < N) Wren_error_exit("lambda_H is too small to hold n_eig + n_dummy values\n");
  if (psi.size() < N) Wren_error_exit("psi is too small to hold n_eig + n_dummy values\n");
  if (n_eig <= 0) Wren_error_exit("n_eig must be > 0. it is %d\n", n_eig);
  if (n_eig == 1)
    return EigSpecRitzCG(A, lambda_H, psi, 1, Nrenorm, MinKSIter, MaxCG, RsdR, RsdA, RsdZero, ProjApsiP, n_cg_tot,
                         xml_out);

  multi1d<Real> lambda(N), final_grad(N);
  // SN_Jacob() takes the diagonal from lambda, not from H: Ritz() or the diagonalisation before
  // has left <psi|A|psi> of each vector there. Both lambda and psi are then overwritten.
  const auto diagonalise = [&](int n) {
    SubspaceMatrix H(A, psi.first(n));
    return SN_Jacob(psi, n, lambda, H.off, RsdA, maxSweeps, A.subset());
  };

  push(xml_out, "EigSpecRitzKS");
  n_cg_tot = n_KS = n_jacob_tot = 0;
  bool converged = false;
  // n_KS also counts the round that converges, since ++n_KS runs before the test: success in the
  // third round leaves 3.
  for (; !converged && n_KS < MaxKS; ++n_KS) {
    push(xml_out, "KS_iter");
    for (int j = 0; j < N; ++j) {
      int n_count;
      A.visit([&](const auto& A) {
        Ritz(A, lambda[j], psi, j + 1, RsdR, RsdA, RsdZero, Nrenorm, MinKSIter, MaxKSIter, MaxCG, ProjApsiP, n_count,
             final_grad[j], true, 1.0, GammaFactor);
      });
      n_cg_tot += n_count;
      push(xml_out, "ev");
      write(xml_out, "n_count", n_count);
      write(xml_out, "final_grad", final_grad[j]);
      pop(xml_out);
    }
    const int n_jacob = diagonalise(N);
    n_jacob_tot += n_jacob;
    write(xml_out, "n_jacob", n_jacob);
    pop(xml_out);

    // Only the n_eig wanted vectors have to converge; the others just widen the span. A gradient
    // of exactly 0 has its own test because below() refuses equality.
    converged = true;
    for (int k = 0; k < n_eig; ++k) {
      const double g = toDouble(final_grad[k]);
      converged &= g == 0 || small(g, lambda[k], RsdR, RsdA) || below(toDouble(lambda[k]), RsdZero);
    }
  }

  // This last diagonalisation, among the wanted vectors alone, is not counted in n_jacob_tot.
  if (converged) write(xml_out, "final_n_jacob", diagonalise(n_eig));
  write(xml_out, "n_cg_tot", n_cg_tot);
  write(xml_out, "n_KS", n_KS);
  if (converged) {
    std::copy_n(lambda.begin(), n_eig, lambda_H.begin());
    write(xml_out, "lambda_H", lambda_H);
  }
  pop(xml_out);
  if (!converged) Wren_error_exit("n_max_KS reached with no convergence");
}

void fixMMev2Mev(EigenOperator A, multi1d<Real>& lambda, VectorSet ev_psi, int n_eig, const Real& RsdR,
                 const Real& RsdA, const Real& RsdZero, multi1d<bool>& valid_eig, int& n_valid, int& n_jacob)
{
  if (lambda.size() < n_eig) Wren_error_exit("n_eig greater than size of lambda array\n");
  if (lambda.size() != ev_psi.size()) Wren_error_exit("lambda and ev_psi arrays must have same size\n");
  valid_eig.resize(n_eig);

  SubspaceMatrix H(A, ev_psi.first(n_eig));
  // A single vector has nothing to mix with; n_jacob then keeps the caller's value.
  if (n_eig != 1) n_jacob = SN_Jacob(ev_psi, n_eig, H.diagonal, H.off, RsdA, maxSweeps, A.subset());

  // An eigenvalue of A^2 serves once: when matched it moves to the front.
  n_valid = 0;
  // Eigenvalues 0.5 and -0.5 both square to 0.25, so both are valid only if 0.25 was given twice.
  // The entries before n_valid are used up, and the search starts behind them.
  for (int k = 0; k < n_eig; ++k) {
    const double square = toDouble(H.diagonal[k] * H.diagonal[k]);
    Real* const match = std::find_if(lambda.begin() + n_valid, lambda.begin() + n_eig, [&](const Real& given) {
      return below(square, RsdZero) ? toBool(given < RsdZero) : small(toDouble(given) - square, given, RsdR, RsdA);
    });
    valid_eig[k] = match != lambda.begin() + n_eig;
    if (valid_eig[k]) std::swap(*match, lambda[n_valid++]);
  }
  // Has to come last, as lambda holds the eigenvalues of A^2 until the matching is over.
  std::ranges::copy(H.diagonal, lambda.begin());
}
} // namespace Kestrel
