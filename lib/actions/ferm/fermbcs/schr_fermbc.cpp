/*
 * Builds the Schroedinger-functional conditions from XML parameters and a matching gauge
 * condition. The constructors take the masks and link values from that gauge condition and, except
 * in the Dirichlet kind, twist the links by theta. SchrFermBC keeps the result and imposes it on
 * links and fermions.
 */
#include "actions/ferm/fermbcs/schr_fermbc.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermbcs/simple_fermbc.h"
#include "registration.h"

namespace Kestrel {
void SchrFermBCParams::members(Members& m)
{
  SchrGaugeBCParams::members(m);
  m.required("theta", theta);
  // initBnd takes one entry for each direction but decay_dir, so Nd = 4 needs exactly three. The
  // Dirichlet kind must supply them too, although it doesn't use them.
  if (m.reading()) requireSize("SchrFermBCParams", "theta", Nd - 1, theta.size());
}

// The list of marked sites is worked out once here, so that modifyF visits only those sites on
// each call.
SchrFermBC::SchrFermBC(const SchrFermBCParams& param, FixedLinks links, const LatticeBoolean& fermionMask)
    : param(param), links(std::move(links)), fermionMask(fermionMask), fermionSites(sitesOf(fermionMask))
{
}

void SchrFermBC::modifyF(LatticeFermion& psi) const
{
  for (int i : fermionSites) zero_rep(psi.elem(i));
}

void SchrFermBC::modifyF(multi1d<LatticeFermion>&) const { Wren_error_exit("not implemented"); }

namespace {
void requireKnownExtent(const char* function, int extent)
{
  if (extent == 1 || extent == 2) return;
  abortRun(std::string(function) + ": unsupport max extent");
}
} // namespace

int SchrFermBC::getDecayMin() const
{
  requireKnownExtent("getDecayMin", getMaxExtent());
  // Extent 1 gives slice 0, and extent 2 gives slice 1.
  return getMaxExtent() - 1;
}

int SchrFermBC::getDecayMax() const
{
  requireKnownExtent("getDecayMax", getMaxExtent());
  // With 16 slices, extent 1 gives 14, which leaves slice 15 to the upper boundary; extent 2 gives
  // 13, which leaves 14 and 15.
  return Layout::lattSize()[getDir()] - 1 - getMaxExtent();
}

namespace {
// The fixed links U_mu of the directions other than the decay direction become exp(2 pi i theta / L_mu) U_mu.
FixedLinks initBnd(const SchrGaugeBC& gauge, const multi1d<Real>& theta)
{
  GaugeField u = gauge.SFBndFld();
  int n = 0;
  for (int mu = 0; mu < Nd; ++mu) {
    if (mu == gauge.getDir()) continue;
    // n advances only for directions that are not skipped: with decay_dir = 0, theta[0] belongs to
    // direction 1. The phase is spread evenly over the links, so theta = 0.5 on 8 sites turns each
    // link by pi / 8 and a full loop by pi, a factor of -1.
    const Real angle = theta[n++] * (twopi / Layout::lattSize()[mu]);
    u[mu] *= cmplx(cos(angle), sin(angle));
  }
  return {gauge.lSFmask(), u};
}
} // namespace

// The fermions at the ends are those whose links across the decay direction are fixed.
SchrSFFermBC::SchrSFFermBC(const SchrGaugeBC& gauge, const SchrFermBCParams& param)
    : SchrFermBC(param, initBnd(gauge, param.theta), gauge.lSFmask()[param.decay_dir == 0 ? 1 : 0])
{
}

// Uses the constructor inherited from SchrFermBC, not the one that takes a gauge condition, so
// initBnd doesn't run and the links stay untwisted.
SchrDirichletFermBC::SchrDirichletFermBC(const GaugeKind& gauge, const SchrFermBCParams& param)
    : SchrSFFermBC(param, gauge.fixedLinks(), onAnyFace())
{
}

// Defines the name, creator and registration of one kind. The gauge condition is a temporary that
// lives only until the constructor returns, so a kind must copy what it needs from it. The text is
// what the XML has to give as FermBC.
#define SCHR_FERMBC(Kind, text)                                                                                        \
  const std::string Kind##Env::name = text;                                                                            \
  FermBC<LatticeFermion>* Kind##Env::createFermBC(XMLReader& xml, const std::string& path)                             \
  {                                                                                                                    \
    const SchrFermBCParams param(xml, path);                                                                           \
    return new Kind(Kind::GaugeKind(param), param);                                                                    \
  }                                                                                                                    \
  bool Kind##Env::registerAll() { return registerKind<FermBCFactory<LatticeFermion>, createFermBC>(name); }
SCHR_FERMBC(SchrTrivialFermBC, "SCHROEDINGER_TRIVIAL_FERMBC")
SCHR_FERMBC(SchrNonPertFermBC, "SCHROEDINGER_NONPERT_FERMBC")
SCHR_FERMBC(SchrCouplingFermBC, "SCHROEDINGER_COUPLING_FERMBC")
SCHR_FERMBC(SchrChromoMagFermBC, "SCHROEDINGER_CHROMOMAG_FERMBC")
SCHR_FERMBC(SchrDirichletFermBC, "SCHROEDINGER_DIRICHLET_FERMBC")
#undef SCHR_FERMBC
} // namespace Kestrel
