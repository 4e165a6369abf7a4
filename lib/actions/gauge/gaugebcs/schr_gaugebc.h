// What the Schroedinger-functional gauge boundary conditions share: links held fixed at both ends of one direction.
#pragma once

#include "actions/gauge/gaugebcs/fixed_links.h"
#include "io/record_forms.h"

namespace Kestrel {
struct SchrGaugeBCParams
{
  int loop_extent = 1;    // slices held fixed at each end: 1 or 2
  Real SchrPhiMult = 1.0; // multiplies the phases of the boundary links
  int decay_dir = 3;      // the direction that has the two ends

  KESTREL_RECORD_FORMS(SchrGaugeBCParams)
  void members(Members& m);
};

class SchrGaugeBC : public GaugeBC<>
{
public:
  void modify(GaugeField& u) const override { links.impose(u); }
  void zero(GaugeField& force) const override { links.clear(force); }
  bool nontrivialP() const override { return true; }
  bool fixesLinks() const override { return true; }

  int getDir() const { return param.decay_dir; }
  const multi1d<LatticeBoolean>& lSFmask() const { return links.mask; } // by direction: the links held fixed
  const GaugeField& SFBndFld() const { return links.values; }           // their values, defined on the whole lattice
  const FixedLinks& fixedLinks() const { return links; }                // lSFmask() and SFBndFld() together

protected:
  SchrGaugeBC(const SchrGaugeBCParams& param, FixedLinks links) : param(param), links(std::move(links)) {}

  const SchrGaugeBCParams param;

private:
  const FixedLinks links;
};

// Fixes the links at both ends to diagonal matrices, made from three phases at each end. SFBndFld() returns the
// classical solution that joins the two ends.
class SchrSFGaugeBC : public SchrGaugeBC
{
public:
  struct Phases_t
  {
    std::array<double, Nc> lower, upper;
  };

  int getMaxExtent() const { return param.loop_extent; }
  const Real& SchrPhiMult() const { return param.SchrPhiMult; }
  const Phases_t& getPhases() const { return phases; }

protected:
  SchrSFGaugeBC(const SchrGaugeBCParams& param, const Phases_t& phases);

private:
  const Phases_t phases;
};

// Marks, for each direction, the links that a Schroedinger-functional condition holds fixed at its two ends.
multi1d<LatticeBoolean> schrLinkMask(const SchrGaugeBCParams& param);

// Makes the colour matrices diag(exp(i angle_k)), whose three angles depend on the coordinate in direction dir only.
template <class Angles> LatticeColorMatrix diagonalPhases(int dir, Angles angles)
{
  std::vector<ColorMatrix> slices(Layout::lattSize()[dir], ColorMatrix(Wren::zero));
  for (int x = 0; x < int(slices.size()); ++x) {
    const std::array<double, Nc> angle = angles(x);
    for (int k = 0; k < Nc; ++k) pokeColor(slices[x], cmplx(Real(std::cos(angle[k])), Real(std::sin(angle[k]))), k, k);
  }
  LatticeColorMatrix field;
  Layout::forEachSite([&](int i, const Coords& x) { field.elem(i) = slices[x[dir]].elem(); });
  return field;
}
} // namespace Kestrel
