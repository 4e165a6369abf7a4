// Finds the lowest eigenpairs of a Hermitian operator and writes a summary. The vectors psi hold the starting vectors,
// and in the end the eigenvectors.
#pragma once

#include "util/ferm/eigen_operator.h"

namespace Kestrel {
// Finds the n_eig lowest eigenpairs of A one after the other, each by a Ritz minimisation until it has converged.
void EigSpecRitzCG(EigenOperator A, multi1d<Real>& lambda, VectorSet psi, int n_eig, int n_renorm, int n_min, int MaxCG,
                   const Real& RsdR, const Real& RsdA, const Real& RsdZero, bool ProjApsiP, int& n_cg_tot,
                   XMLWriter& xml_out);

// Finds the n_eig lowest eigenpairs of a positive operator A as Kalkreuter and Simma do: short minimisations of n_eig +
// n_dummy vectors alternate with a diagonalisation in their span. The run ends if they have not converged after MaxKS
// rounds. If n_eig is 1, only calls EigSpecRitzCG(), and leaves n_KS and n_jacob_tot as they are.
void EigSpecRitzKS(EigenOperator A, multi1d<Real>& lambda_H, VectorSet psi, int n_eig, int n_dummy, int Nrenorm,
                   int MinKSIter, int MaxKSIter, int MaxKS, const Real& GammaFactor, int MaxCG, const Real& RsdR,
                   const Real& RsdA, const Real& RsdZero, bool ProjApsiP, int& n_cg_tot, int& n_KS, int& n_jacob_tot,
                   XMLWriter& xml_out);

// Turns n_eig eigenpairs of A^2 into eigenpairs of A, by a diagonalisation of A in their span. valid_eig marks those
// whose eigenvalue squared is one of the given eigenvalues of A^2.
void fixMMev2Mev(EigenOperator A, multi1d<Real>& lambda, VectorSet ev_psi, int n_eig, const Real& RsdR,
                 const Real& RsdA, const Real& RsdZero, multi1d<bool>& valid_eig, int& n_valid, int& n_jacob);
} // namespace Kestrel
