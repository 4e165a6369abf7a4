/*
 * Defines the Schroedinger-functional kinds by the links they fix and the values they fix them to.
 * Four kinds pass phases for the two ends to SchrSFGaugeBC, which builds mask and field from them;
 * the other two give SchrGaugeBC a mask and field of their own. A macro at the end writes the
 * factory code for each kind.
 */
#include "actions/gauge/gaugebcs/schr_gaugebc_kinds.h"

#include "actions/gauge/gaugebcs/gaugebc_aggregate.h"
#include "registration.h"

namespace Kestrel {
namespace {
constexpr double pi = twopi / 2;

// c times the given numbers at the lower and at the upper end.
SchrSFGaugeBC::Phases_t initPhases(double c, const std::array<int, Nc>& lower, const std::array<int, Nc>& upper)
{
  SchrSFGaugeBC::Phases_t result;
  for (int k = 0; k < Nc; ++k) {
    result.lower[k] = c * lower[k];
    result.upper[k] = c * upper[k];
  }
  return result;
}
} // namespace

// Phases of zero make each diagonal entry exp(0) = 1, hence unit matrices.
SchrTrivialGaugeBC::SchrTrivialGaugeBC(const SchrGaugeBCParams& param)
    : SchrSFGaugeBC(param, initPhases(0, {0, 0, 0}, {0, 0, 0}))
{
}

// With SchrPhiMult 1 the phases are -pi/6, 0, pi/6 at the lower end and -5 pi/6, pi/3, pi/2 at the
// upper. Each triple must add up to 0, so that the matrices have determinant 1.
SchrNonPertGaugeBC::SchrNonPertGaugeBC(const SchrGaugeBCParams& param)
    : SchrSFGaugeBC(param, initPhases(pi * toDouble(param.SchrPhiMult) / 6, {-1, 0, 1}, {-5, 2, 3}))
{
}

// With SchrPhiMult 1 the phases are -pi/3, 0, pi/3 at the lower end and -pi, pi/3, 2 pi/3 at the
// upper; again each triple adds up to 0.
SchrCouplingGaugeBC::SchrCouplingGaugeBC(const SchrGaugeBCParams& param)
    : SchrSFGaugeBC(param, initPhases(pi * toDouble(param.SchrPhiMult) / 3, {-1, 0, 1}, {-3, 1, 2}))
{
}

// The phases only serve SFBndFld() here, since modify() clears the fixed links instead of imposing
// it.
SchrSFZeroGaugeBC::SchrSFZeroGaugeBC(const SchrGaugeBCParams& param)
    : SchrSFGaugeBC(param, initPhases(0, {0, 0, 0}, {0, 0, 0}))
{
}

namespace {
// Phases 2 pi SchrPhiMult x_k / L_k on the links of direction 0, in colours 0 and 1 with opposite signs.
GaugeField chromomagneticField(const SchrGaugeBCParams& param)
{
  // The phase varies along direction 3, or along 2 if 3 is the decay direction.
  const int k = param.decay_dir == 3 ? 2 : 3;
  // For SchrPhiMult 1 and an extent of 8 the step is pi/4, so the phase makes one full turn over
  // the lattice and fits its periodic boundary; other whole numbers fit too.
  const double step = twopi * toDouble(param.SchrPhiMult) / Layout::lattSize()[k];
  GaugeField field(Nd);
  field = 1;
  field[0] = diagonalPhases(k, [&](int x) { return std::array<double, Nc>{step * x, -step * x, 0}; });
  return field;
}

FixedLinks zeroOnAllFaces()
{
  const LatticeBoolean face = onAnyFace();
  multi1d<LatticeBoolean> mask(Nd);
  GaugeField field(Nd);
  for (int mu = 0; mu < Nd; ++mu) {
    // With extent 8, the links of direction mu that start at coordinate 6 end on slice 7, though
    // their site is on no face of mu.
    mask[mu] = face || Layout::latticeCoordinate(mu) == Layout::lattSize()[mu] - 2; // and the links to the last slice
    field[mu] = zero;
  }
  return {mask, field};
}
} // namespace

LatticeBoolean onAnyFace()
{
  LatticeBoolean face = false;
  for (int mu = 0; mu < Nd; ++mu) {
    const LatticeInteger x = Layout::latticeCoordinate(mu);
    face |= x == 0 || x == Layout::lattSize()[mu] - 1;
  }
  return face;
}

// The field is defined on the whole lattice, but only the links in the mask are held at it.
SchrChromoMagGaugeBC::SchrChromoMagGaugeBC(const SchrGaugeBCParams& param)
    : SchrGaugeBC(param, {schrLinkMask(param), chromomagneticField(param)})
{
}

// The parameters do not affect which links are fixed; the base class only keeps them, for instance
// for getDir().
SchrDirichletGaugeBC::SchrDirichletGaugeBC(const SchrGaugeBCParams& param) : SchrGaugeBC(param, zeroOnAllFaces()) {}

// The bare names in registerAll resolve inside Kind##Env, so each kind registers its own maker and
// name. A new kind needs a line below, its namespace in the header and an entry in
// GaugeTypeGaugeBCEnv::registerAll.
#define SCHR_GAUGEBC(Kind, text)                                                                                       \
  const std::string Kind##Env::name = text;                                                                            \
  GaugeBC<>* Kind##Env::createGaugeBC(XMLReader& xml, const std::string& path)                                         \
  {                                                                                                                    \
    return new Kind(SchrGaugeBCParams(xml, path));                                                                     \
  }                                                                                                                    \
  bool Kind##Env::registerAll() { return registerKind<GaugeBCFactory, createGaugeBC>(name); }
// These texts are what the input gives as GaugeBC/Name, so changing one breaks existing input.
SCHR_GAUGEBC(SchrTrivialGaugeBC, "SCHROEDINGER_TRIVIAL_GAUGEBC")
SCHR_GAUGEBC(SchrNonPertGaugeBC, "SCHROEDINGER_NONPERT_GAUGEBC")
SCHR_GAUGEBC(SchrCouplingGaugeBC, "SCHROEDINGER_COUPLING_GAUGEBC")
SCHR_GAUGEBC(SchrSFZeroGaugeBC, "SCHROEDINGER_ZERO_GAUGEBC")
SCHR_GAUGEBC(SchrChromoMagGaugeBC, "SCHROEDINGER_CHROMOMAG_GAUGEBC")
SCHR_GAUGEBC(SchrDirichletGaugeBC, "SCHROEDINGER_DIRICHLET_GAUGEBC")
#undef SCHR_GAUGEBC
} // namespace Kestrel
