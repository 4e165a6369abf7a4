/*
 * Subtracts from vectors their components along orthonormal ones. projectOut takes all overlaps
 * first and subtracts them together; projectInOrder calls it for one vector of vec at a time, so
 * that each overlap is taken with what the earlier subtractions left. The GramSchm and
 * GramSchmArray overloads only bring their arguments into the form that these two take.
 */
#include "util/ferm/gramschm.h"

namespace Kestrel {
namespace {
// The slices refer to the vectors of the set itself, so a projection that writes through them
// changes the caller's fields.
std::vector<Slices> each(VectorSet set)
{
  std::vector<Slices> vectors;
  for (int i = 0; i < set.size(); ++i) vectors.push_back(set[i]);
  return vectors;
}

void projectInOrder(const std::vector<Slices>& psi, ConstVectorSet vec, const OrderedSubset& s)
{
  // A set with one row, vector i. Its overlap is taken after the earlier vectors are projected
  // out, which limits the effect of rounding, at the price of a global sum for each i.
  for (int i = 0; i < vec.size(); ++i) projectOut(psi, {vec[i].data(), 1, vec.slices()}, s);
}
} // namespace

void projectOut(const std::vector<Slices>& psi, ConstVectorSet vec, const OrderedSubset& s)
{
  // All overlaps belong to the unchanged psi, which is why vec must be orthonormal: a direction
  // shared by two of its vectors would be subtracted twice.
  Coefficients c = overlaps(vec, std::vector<ConstSlices>(psi.begin(), psi.end()), s);
  // addCombinations adds, so the coefficients change sign.
  for (auto& z : c) z = -z;
  addCombinations(psi, c, vec, s);
}

void GramSchm(LatticeFermion& psi, const LatticeFermion& v, const OrderedSubset& s)
{
  projectOut({psi}, {&v, 1, 1}, s);
}
void GramSchm(LatticeFermion& psi, const FermionSet& vec, const OrderedSubset& s) { projectInOrder({psi}, vec, s); }
void GramSchm(LatticeFermion& psi, const FermionSet& vec, int Nvec, const OrderedSubset& s)
{
  projectInOrder({psi}, ConstVectorSet(vec).first(Nvec), s);
}
void GramSchm(FermionSet& psi, const FermionSet& vec, const OrderedSubset& s) { GramSchm(psi, vec, vec.size(), s); }
void GramSchm(FermionSet& psi, const FermionSet& vec, int Nvec, const OrderedSubset& s)
{
  GramSchm(psi, psi.size(), vec, Nvec, s);
}
// Vectors of psi from Npsi on stay as they are. Those before it are made orthogonal to vec, not to
// each other.
void GramSchm(FermionSet& psi, int Npsi, const FermionSet& vec, int Nvec, const OrderedSubset& s)
{
  projectInOrder(each(VectorSet(psi).first(Npsi)), ConstVectorSet(vec).first(Nvec), s);
}

void GramSchmArray(multi1d<LatticeFermion>& psi, const multi1d<LatticeFermion>& v, const OrderedSubset& s)
{
  // One row of v.size() slices: the overlap sums over the whole five-dimensional fermion, not
  // slice by slice.
  projectOut({psi}, {v.begin(), 1, v.size()}, s);
}
void GramSchmArray(multi1d<LatticeFermion>& psi, const FermionArraySet& vec, const OrderedSubset& s)
{
  projectInOrder({psi}, vec, s);
}
void GramSchmArray(multi1d<LatticeFermion>& psi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s)
{
  projectInOrder({psi}, ConstVectorSet(vec).first(Nvec), s);
}
void GramSchmArray(FermionArraySet& psi, const FermionArraySet& vec, const OrderedSubset& s)
{
  GramSchmArray(psi, vec, vec.rowCount(), s);
}
void GramSchmArray(FermionArraySet& psi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s)
{
  GramSchmArray(psi, psi.rowCount(), vec, Nvec, s);
}
void GramSchmArray(FermionArraySet& psi, int Npsi, const FermionArraySet& vec, int Nvec, const OrderedSubset& s)
{
  projectInOrder(each(VectorSet(psi).first(Npsi)), ConstVectorSet(vec).first(Nvec), s);
}
} // namespace Kestrel
