// Sums over time slices with the phases of a set of momenta: what turns lattice fields into correlators.
#pragma once

#include "kestrel.h"
#include "util/ft/plane_wave.h"

#include <array>
#include <optional>
#include <vector>

namespace Kestrel {
// A list of lattice momenta, and the sums of fields over time slices with their phases. It holds each p of integers
// with p^2 <= mom2_max, one component for each direction other than j_decay, in order; a j_decay outside 0 to 3 leaves
// one slice and four components. The phase of p is exp(2 pi i sum_mu p_mu (x_mu - origin_mu) / L_mu).
//
// With avg_equiv_mom, momenta that differ only by signs and order count as one, which is listed in canonical order and
// has the mean of their phases. The only offset that is then allowed is an origin along j_decay.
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

  // The plane wave of one momentum, as a product of one factor for each direction. If equivalent momenta are averaged,
  // their waves have the same momentum number, `listed`, and each counts with its `weight`. Equal factors are shared.
  struct WaveProduct
  {
    int listed;
    double weight;
    std::array<const PlaneWave*, Nd> along; // null for j_decay
  };
  std::vector<WaveProduct> waveProducts() const;

  // Sums the phase times a field over each time slice; the result is [momentum][slice]. Collective, with one global sum
  // for all fields of a call.
  multi2d<Complex> sft(const LatticeComplex& cf) const;
  multi2d<Complex> sft(const LatticeReal& cf) const;
  multi1d<multi2d<Complex>> sft(const multi1d<LatticeComplex>& cf) const;
  multi2d<SpinMatrix> sft(const LatticeSpinMatrix& cf) const;

private:
  // A momentum p, without mom_offset. Equivalent momenta that are averaged have the same number, `listed`.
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
