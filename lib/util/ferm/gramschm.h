// Projection out of the span of orthonormal vectors: psi -= sum <v_i|psi> v_i on a subset. Nothing is normalised.
#pragma once

#include "util/ferm/subspace.h"

namespace Kestrel {
// Makes every psi orthogonal to the vectors in vec, which are orthonormal. Takes one global sum for all of them.
void projectOut(const std::vector<Slices>& psi, ConstVectorSet vec, const OrderedSubset& s);

// Gram-Schmidt for four-dimensional fermions: GramSchm makes psi orthogonal to the orthonormal vectors in vec, one
// after the other. Npsi and Nvec say how many vectors of a set count.
using FermionSet = multi1d<LatticeFermion>;
void GramSchm(LatticeFermion& psi, const LatticeFermion& v, const OrderedSubset& s);
void GramSchm(LatticeFermion& psi, const FermionSet& vec, const OrderedSubset& s);
void GramSchm(LatticeFermion& psi, const FermionSet& vec, int Nvec, const OrderedSubset& s);
void GramSchm(FermionSet& psi, const FermionSet& vec, const OrderedSubset& s);
void GramSchm(FermionSet& psi, const FermionSet& vec, int Nvec, const OrderedSubset& s);
void GramSchm(FermionSet& psi, int Npsi, const FermionSet& vec, int Nvec, const OrderedSubset& s);

// Gram-Schmidt for five-dimensional fermions: GramSchmArray makes psi orthogonal to the orthonormal vectors in vec, one
// after the other. A vector is an array of slices, and each row of a set is a vector.
using FermionArraySet = multi2d<LatticeFermion>;
void GramSchmArray(multi1d<LatticeFermion>& psi, const multi1d<LatticeFermion>& v, const OrderedSubset& s);
void GramSchmArray(multi1d<LatticeFermion>& psi, const FermionArraySet& vec, const OrderedSubset& s);
void GramSchmArray(multi1d<LatticeFermion>& psi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s);
void GramSchmArray(FermionArraySet& psi, const FermionArraySet& vec, const OrderedSubset& s);
void GramSchmArray(FermionArraySet& psi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s);
void GramSchmArray(FermionArraySet& psi, int Npsi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s);
} // namespace Kestrel
