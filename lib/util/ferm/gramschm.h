// Projection out of the span of orthonormal vectors: psi -= sum <v_i|psi> v_i on a subset. Nothing is normalised.
#pragma once

#include "util/ferm/subspace.h"

namespace Kestrel {
// Makes every psi orthogonal to the vectors in vec, which are orthonormal. Takes one global sum for all of them.
void projectOut(const std::vector<Slices>& psi, ConstVectorSet vec, const OrderedSubset& s);

using FermionSet = multi1d<LatticeFermion>;
// Makes psi orthogonal to v, which has norm 1.
void GramSchm(LatticeFermion& psi, const LatticeFermion& v, const OrderedSubset& s);
// Makes psi, a fermion or a set of them, orthogonal to the orthonormal fermions in vec, one after the other. Npsi and
// Nvec, in some overloads, say how many fermions of psi and vec to use.
void GramSchm(LatticeFermion& psi, const FermionSet& vec, const OrderedSubset& s);
void GramSchm(LatticeFermion& psi, const FermionSet& vec, int Nvec, const OrderedSubset& s);
void GramSchm(FermionSet& psi, const FermionSet& vec, const OrderedSubset& s);
void GramSchm(FermionSet& psi, const FermionSet& vec, int Nvec, const OrderedSubset& s);
void GramSchm(FermionSet& psi, int Npsi, const FermionSet& vec, int Nvec, const OrderedSubset& s);

using FermionArraySet = multi2d<LatticeFermion>; // each row is a five-dimensional fermion
// Makes the five-dimensional fermion psi orthogonal to v, which has norm 1.
void GramSchmArray(multi1d<LatticeFermion>& psi, const multi1d<LatticeFermion>& v, const OrderedSubset& s);
// Makes psi, a five-dimensional fermion or a set of them, orthogonal to the orthonormal ones in vec, one after the
// other. Npsi and Nvec, in some overloads, say how many fermions of psi and vec to use.
void GramSchmArray(multi1d<LatticeFermion>& psi, const FermionArraySet& vec, const OrderedSubset& s);
void GramSchmArray(multi1d<LatticeFermion>& psi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s);
void GramSchmArray(FermionArraySet& psi, const FermionArraySet& vec, const OrderedSubset& s);
void GramSchmArray(FermionArraySet& psi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s);
void GramSchmArray(FermionArraySet& psi, int Npsi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s);
} // namespace Kestrel
