// The lowest eigenpairs of a Hermitian operator, with a summary in the output. The vectors psi hold the starts.
#pragma once

#include "util/ferm/eigen_operator.h"

namespace Kestrel {
// One after the other, each to the end.
void EigSpecRitzCG(EigenOperator A, multi1d<Real>& lambda, VectorSet psi, int n_eig, int n_renorm, int n_min, int MaxCG,
                   const Real& RsdR, const Real& RsdA, const Real& RsdZero, bool ProjApsiP, int& n_cg_tot,
                   XMLWriter& xml_out);

// Kalkreuter and Simma: short minimisations of n_eig + n_dummy vectors take turns with a diagonalisation in their span,
// at most MaxKS times, until the first n_eig have converged.
void EigSpecRitzKS(EigenOperator A, multi1d<Real>& lambda_H, VectorSet psi, int n_eig, int n_dummy, int Nrenorm,
                   int MinKSIter, int MaxKSIter, int MaxKS, const Real& GammaFactor, int MaxCG, const Real& RsdR,
                   const Real& RsdA, const Real& RsdZero, bool ProjApsiP, int& n_cg_tot, int& n_KS, int& n_jacob_tot,
                   XMLWriter& xml_out);

// From eigenpairs of A^2 to those of A in their span. Valid are those whose square was among the eigenvalues given.
void fixMMev2Mev(EigenOperator A, multi1d<Real>& lambda, VectorSet ev_psi, int n_eig, const Real& RsdR,
                 const Real& RsdA, const Real& RsdZero, multi1d<bool>& valid_eig, int& n_valid, int& n_jacob);
} // namespace Kestrel
