// Sums over time slices with the phases of a set of momenta: what turns lattice fields into correlators.
#pragma once

#include "kestrel.h"
#include "util/ft/plane_wave.h"

#include <array>
#include <optional>
#include <vector>

namespace Kestrel {
// All lattice momenta with p^2 <= mom2_max, p in integers. They have a component for each direction other than j_decay,
// in order; a j_decay that is none from 0 to 3 leaves one slice and four components. The phase of p is exp(2 pi i
// sum_mu p_mu (x_mu - origin_mu) / L_mu).
//
// With avg_equiv_mom the momenta that differ by signs and order count as one, named by its canonical order, and its
// phase is their mean. Offsets are then not allowed, but for an origin along j_decay.
class SftMom
{
public:
  SftMom(int mom2_max, bool avg_equiv_mom, int j_decay);
  SftMom(int mom2_max, const multi1d<int>& origin, bool avg_equiv_mom, int j_decay);
  // The momentum offset moves the whole sphere.
  SftMom(int mom2_max, const multi1d<int>& origin, const multi1d<int>& mom_offset, bool avg_equiv_mom, int j_decay);
  void init(int mom2_max, const multi1d<int>& origin, const multi1d<int>& mom_offset, bool avg_equiv_mom, int j_decay);

  int numMomenta() const { return static_cast<int>(momenta.size()); }
  const multi1d<int>& momentum(int k) const { return momenta[k]; }
  int momToNum(const multi1d<int>& mom) const;                 // -1 for one that is not listed
  static multi1d<int> canonicalOrder(const multi1d<int>& mom); // absolute values, the largest first

  int decayDir() const { return j_decay; }
  int numSlices() const { return slices.numSubsets(); }
  int numSubsets() const { return numSlices(); }
  const UnorderedSet& sliceSet() const { return slices; }
  int numSites() const { return Layout::vol(); }

  // The phase field of a listed momentum, computed when it is first asked for.
  const LatticeComplex& phase(int k) const;

  // The same for sums that take one direction after the other: the phase of a listed momentum is the sum of its
  // products. Equal waves of a direction are one object.
  struct WaveProduct
  {
    int listed;
    double weight;
    std::array<const PlaneWave*, Nd> along; // null for j_decay
  };
  std::vector<WaveProduct> waveProducts() const;

  // [momentum][slice]: the sum over the slice of phase times field. Collective, with one global sum also for many
  // fields.
  multi2d<Complex> sft(const LatticeComplex& cf) const;
  multi2d<Complex> sft(const LatticeReal& cf) const;
  multi1d<multi2d<Complex>> sft(const multi1d<LatticeComplex>& cf) const;
  multi2d<SpinMatrix> sft(const LatticeSpinMatrix& cf) const;

private:
  // One momentum of the sphere: its components before the offset, and the listed one that it belongs to.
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
  std::vector<int> directions; // of the components
  std::vector<multi1d<int>> momenta;
  std::vector<Member> members;
  std::vector<double> weights;                  // of a member of each listed momentum
  std::array<std::vector<PlaneWave>, Nd> waves; // by component, for p from -radius to radius
  UnorderedSet slices;
  mutable std::vector<std::optional<LatticeComplex>> phases;
};
} // namespace Kestrel
