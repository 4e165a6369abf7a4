// Projection out of the span of orthonormal vectors: psi -= sum <v_i|psi> v_i on a subset. Nothing is normalised.
#pragma once

#include "util/ferm/subspace.h"

namespace Kestrel {
// All coefficients of a call come from one global sum.
void projectOut(const std::vector<Slices>& psi, ConstVectorSet vec, const OrderedSubset& s);

// One v_i after the other, each coefficient from the psi already updated.
// Four-dimensional: one vector or the first Npsi of a set, against one vector or the first Nvec of a set.
using FermionSet = multi1d<LatticeFermion>;
void GramSchm(LatticeFermion& psi, const LatticeFermion& v, const OrderedSubset& s);
void GramSchm(LatticeFermion& psi, const FermionSet& vec, const OrderedSubset& s);
void GramSchm(LatticeFermion& psi, const FermionSet& vec, int Nvec, const OrderedSubset& s);
void GramSchm(FermionSet& psi, const FermionSet& vec, const OrderedSubset& s);
void GramSchm(FermionSet& psi, const FermionSet& vec, int Nvec, const OrderedSubset& s);
void GramSchm(FermionSet& psi, int Npsi, const FermionSet& vec, int Nvec, const OrderedSubset& s);

// Five-dimensional: a vector is an array of slices, and a set has one in each row.
using FermionArraySet = multi2d<LatticeFermion>;
void GramSchmArray(multi1d<LatticeFermion>& psi, const multi1d<LatticeFermion>& v, const OrderedSubset& s);
void GramSchmArray(multi1d<LatticeFermion>& psi, const FermionArraySet& vec, const OrderedSubset& s);
void GramSchmArray(multi1d<LatticeFermion>& psi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s);
void GramSchmArray(FermionArraySet& psi, const FermionArraySet& vec, const OrderedSubset& s);
void GramSchmArray(FermionArraySet& psi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s);
void GramSchmArray(FermionArraySet& psi, int Npsi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s);
} // namespace Kestrel
