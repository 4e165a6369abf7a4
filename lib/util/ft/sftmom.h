// Sums over time slices with the phases of a set of momenta: what turns lattice fields into correlators.
#pragma once

#include "kestrel.h"
#include "util/ft/plane_wave.h"

#include <array>
#include <optional>
#include <vector>

namespace Kestrel {
// Projects lattice fields to each momentum p of integers with p^2 <= mom2_max: sums them over every time slice with the
// phase exp(2 pi i sum_mu p_mu (x_mu - origin_mu) / L_mu), where mu runs over all directions except j_decay. If j_decay
// is -1, the whole lattice is one slice.
//
// With avg_equiv_mom, momenta that differ only by signs and order are averaged: (0, -1, 0) counts as (1, 0, 0). This
// allows no momentum offset, and an origin only along j_decay.
class SftMom
{
public:
  SftMom(int mom2_max, bool avg_equiv_mom, int j_decay);
  SftMom(int mom2_max, const multi1d<int>& origin, bool avg_equiv_mom, int j_decay);
  // Uses momenta p + mom_offset with p^2 <= mom2_max.
  SftMom(int mom2_max, const multi1d<int>& origin, const multi1d<int>& mom_offset, bool avg_equiv_mom, int j_decay);
  void init(int mom2_max, const multi1d<int>& origin, const multi1d<int>& mom_offset, bool avg_equiv_mom, int j_decay);

  int numMomenta() const { return static_cast<int>(momenta.size()); }
  const multi1d<int>& momentum(int k) const { return momenta[k]; }
  int momToNum(const multi1d<int>& mom) const;                 // its place in the list, or -1
  static multi1d<int> canonicalOrder(const multi1d<int>& mom); // absolute values, the largest first

  int decayDir() const { return j_decay; }
  int numSlices() const { return slices.numSubsets(); }
  int numSubsets() const { return numSlices(); }
  const UnorderedSet& sliceSet() const { return slices; }
  int numSites() const { return Layout::vol(); }

  // The phase of momentum k at every site, computed when it is first asked for.
  const LatticeComplex& phase(int k) const;

  // The plane wave of a single momentum, as a product of one factor for each direction. phase(k) is the sum of weight
  // times plane wave over all products with listed == k.
  struct WaveProduct
  {
    int listed;
    double weight;
    std::array<const PlaneWave*, Nd> along; // null for j_decay; shared by momenta that agree along a direction
  };
  std::vector<WaveProduct> waveProducts() const;

  // Sums the phase times a field over each time slice; the result is [momentum][slice]. Collective, with one global sum
  // for all fields of a call.
  multi2d<Complex> sft(const LatticeComplex& cf) const;
  multi2d<Complex> sft(const LatticeReal& cf) const;
  multi1d<multi2d<Complex>> sft(const multi1d<LatticeComplex>& cf) const;
  multi2d<SpinMatrix> sft(const LatticeSpinMatrix& cf) const;

private:
  // The momentum p + mom_offset, and its index `listed` in `momenta`. Averaged momenta share an index.
  struct Member
  {
    std::array<int, Nd> p;
    int listed;
  };

  struct Box;

  template <class Field> std::vector<multi2d<Complex>> transform(const Field* fields, int count) const;
  void addMembers(const Box& box, RComplex<double>* sums) const;
  RComplex<double> phaseAt(const Member& member, const Coords& x) const;

  bool avg_equiv_mom;
  int j_decay;
  int radius;                  // the largest component
  std::vector<int> directions; // that of each component
  std::vector<multi1d<int>> momenta;
  std::vector<Member> members;
  std::vector<double> weights;                  // 1 / the number of members of each listed momentum
  std::array<std::vector<PlaneWave>, Nd> waves; // waves[component][p + radius]
  UnorderedSet slices;
  mutable std::vector<std::optional<LatticeComplex>> phases;
};
} // namespace Kestrel
