// The Schroedinger-functional fermion boundary conditions: links held fixed at both ends of one direction, and fermions
// held at zero there.
#pragma once

#include "actions/gauge/gaugebcs/schr_gaugebc_kinds.h"
#include "io/record_forms.h"

namespace Kestrel {
struct SchrFermBCParams : SchrGaugeBCParams
{
  multi1d<Real> theta; // twists of the directions other than decay_dir, in order, in units of 2 pi

  KESTREL_RECORD_FORMS(SchrFermBCParams)
  void members(Members& m);
};

class SchrFermBC : public FermBC<LatticeFermion>
{
public:
  void modify(GaugeField& u) const override { links.impose(u); }
  void zero(GaugeField& force) const override { links.clear(force); }
  bool nontrivialP() const override { return true; }
  bool fixesLinks() const override { return true; }

  // Sets the fermions at the ends of the lattice to zero, on the sites that lSFmaskF() marks.
  void modifyF(LatticeFermion& psi) const override;
  void modifyF(LatticeFermion& psi, const OrderedSubset&) const override { modifyF(psi); } // on all sites
  // Ends the run: five-dimensional fermions have no Schroedinger-functional condition.
  void modifyF(multi1d<LatticeFermion>& psi) const override;
  void modifyF(multi1d<LatticeFermion>& psi, const OrderedSubset&) const override { modifyF(psi); }

  int getDir() const { return param.decay_dir; }
  int getMaxExtent() const { return param.loop_extent; }
  // The last slice of the decay direction that belongs to the lower boundary.
  int getDecayMin() const;
  // The last slice of the decay direction before the upper boundary.
  int getDecayMax() const;

  const LatticeBoolean& lSFmaskF() const { return fermionMask; }        // the fermions held at zero
  const multi1d<LatticeBoolean>& lSFmask() const { return links.mask; } // by direction: the links held fixed
  const GaugeField& SFBndFld() const { return links.values; }
  const multi1d<Real>& getTheta() const { return param.theta; }

protected:
  SchrFermBC(const SchrFermBCParams& param, FixedLinks links, const LatticeBoolean& fermionMask);

private:
  const SchrFermBCParams param;
  const FixedLinks links;
  const LatticeBoolean fermionMask;
  const std::vector<int> fermionSites;
};

// Fermion boundary condition whose fixed links are those of a gauge boundary condition, twisted by theta.
class SchrSFFermBC : public SchrFermBC
{
public:
  SchrSFFermBC(const SchrGaugeBC& gauge, const SchrFermBCParams& param);

protected:
  using SchrFermBC::SchrFermBC;
};

template <class Gauge> class SchrFermBCOf : public SchrSFFermBC
{
public:
  using GaugeKind = Gauge;
  SchrFermBCOf(const GaugeKind& gauge, const SchrFermBCParams& param) : SchrSFFermBC(gauge, param) {}
};
using SchrTrivialFermBC = SchrFermBCOf<SchrTrivialGaugeBC>;
using SchrNonPertFermBC = SchrFermBCOf<SchrNonPertGaugeBC>;
using SchrCouplingFermBC = SchrFermBCOf<SchrCouplingGaugeBC>;
using SchrChromoMagFermBC = SchrFermBCOf<SchrChromoMagGaugeBC>;

// Holds fermions at zero on the first and last slice of every direction, and all links that touch these slices. Ignores
// the twist theta.
class SchrDirichletFermBC : public SchrSFFermBC
{
public:
  using GaugeKind = SchrDirichletGaugeBC;
  SchrDirichletFermBC(const GaugeKind& gauge, const SchrFermBCParams& param);
};

namespace SchrTrivialFermBCEnv {
extern const std::string name;
FermBC<LatticeFermion>* createFermBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SchrTrivialFermBCEnv
namespace SchrNonPertFermBCEnv {
extern const std::string name;
FermBC<LatticeFermion>* createFermBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SchrNonPertFermBCEnv
namespace SchrCouplingFermBCEnv {
extern const std::string name;
FermBC<LatticeFermion>* createFermBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SchrCouplingFermBCEnv
namespace SchrChromoMagFermBCEnv {
extern const std::string name;
FermBC<LatticeFermion>* createFermBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SchrChromoMagFermBCEnv
namespace SchrDirichletFermBCEnv {
extern const std::string name;
FermBC<LatticeFermion>* createFermBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SchrDirichletFermBCEnv
} // namespace Kestrel
