/*
 * Sequential sources and sink two-point functions for mesons whose operators contain derivatives.
 * Each operator is a row of the table kinds, which names its gamma matrices, its derivative and
 * its representation of the cubic group. Kind::terms expands a row into weighted pairs of a gamma
 * matrix and a derivative index; operator() and twoPtSink both sum over these terms, with the
 * kernel that byDerivative picks. Kind::create reads the parameters and binds a source to its row,
 * so that a further operator of these types needs only a row.
 */
#include "meas/seqsource/deriv_meson_seqsrc_w.h"

#include "meas/seqsource/hadron_seqsource.h"
#include "meas/smear/displace.h"
#include "registration.h"
#include "util/ferm/antisymtensor.h"
#include "util/ferm/etensor.h"
#include "util/ferm/gammasgn_w.h"
#include "util/ferm/symtensor.h"

namespace Kestrel::DerivMesonSeqSourceEnv {
namespace {
constexpr int spaceDirections = 3;

// --- The operators: sums of gamma matrices times derivatives ---

// Its spin matrix is Gamma(first) Gamma(second), times gamma_k for component k of a vector.
struct Meson
{
  int first, second;
  bool vector;
};
// The bits of an index choose the gamma matrices in the product: 8 is that of direction 3 alone,
// 15 is gamma_5, and 0 is the unit matrix.
constexpr Meson a0{0, 0, false}, pion{0, 15, false}, a0_2{8, 0, false}, pion_2{8, 15, false};
constexpr Meson rho{0, 0, true}, a1{0, 15, true}, rho_2{8, 0, true}, b1{8, 15, true};

enum class Derivative { NABLA, D, B };
enum Irrep { A1, A2, T1, T2, E }; // of the cubic group

// weight Gamma(gamma), and the derivative with index j
struct Term
{
  int weight, gamma, j;
};

struct Kind
{
  const char *name, *className;
  Meson meson;
  Derivative derivative;
  Irrep irrep;

  // A1 and A2 have one dimension, so there is no component to choose and the input has no
  // deriv_dir.
  bool hasComponents() const { return irrep != A1 && irrep != A2; }

  // Of a vector's component k and the derivative's index j, in component d of the representation.
  int coupling(int d, int k, int j) const
  {
    // Without components the two indices are contracted: the three terms with k = j, each with
    // weight 1. The argument d is -1 then and must not be used.
    if (!hasComponents()) return k == j;
    if (irrep == E) return ETensor3d(d, k, j);
    // The same tensor belongs to different representations: NABLA or B in T1 is antisymmetric in k
    // and j, and so is D in T2. The other one of T1 and T2 takes the symmetric tensor.
    const Irrep antisymmetric = derivative == Derivative::D ? T2 : T1; // D is T2 itself, the others are T1
    return irrep == antisymmetric ? antiSymTensor3d(d, k, j) : symTensor3d(d, k, j);
  }

  // The product of two gamma matrices is a sign times the matrix whose index is the XOR of theirs.
  // For a1 that is 0 ^ 15 = 15, and component k = 0 makes it 15 ^ 1 = 14. The signs of both
  // products go into the weight.
  std::vector<Term> terms(int d) const
  {
    const int sign = gammaSgn(meson.first, meson.second), gamma = meson.first ^ meson.second;
    // Without a vector, d itself is the derivative's index. Such a row must therefore belong to a
    // representation with components, or d would be -1.
    if (!meson.vector) return {{sign, gamma, d}};
    std::vector<Term> terms;
    // Pairs that do not couple are left out, which spares their derivatives. For rho with NABLA in
    // A1 the terms are gamma 1, 2 and 4 with j = 0, 1 and 2.
    for (int k = 0; k < spaceDirections; ++k)
      for (int j = 0; j < spaceDirections; ++j)
        if (const int c = coupling(d, k, j)) terms.push_back({c * sign * gammaSgn(gamma, 1 << k), gamma ^ 1 << k, j});
    return terms;
  }

  MesonSeqSourceBase* create(XMLReader& xml, const std::string& path) const;
};

// f(k, j) for the two other directions of space, in both orders.
void forPairsAcross(int mu, const auto& f)
{
  // For mu = 0 the pairs are (1, 2) and (2, 1).
  for (int k = 0; k < spaceDirections; ++k)
    for (int j = 0; j < spaceDirections; ++j)
      if (symTensor3d(mu, k, j)) f(k, j);
}

// --- The sources ---

struct Params : HadronSink
{
  // Not read from the input: it must be set before reading, as members decides by it whether
  // deriv_dir is required.
  bool hasComponents = false;
  int deriv_dir = -1;   // the component of the representation
  int deriv_length = 0; // in sites

  void members(Members& m)
  {
    m.version(1, hasComponents ? "ParamsDir: parameter version " : "Params: parameter version ");
    if (hasComponents) m.required("deriv_dir", deriv_dir);
    m.required("deriv_length", deriv_length);
    HadronSink::members(m);
  }
};

class DerivMesonSeqSource : public MesonSeqSourceBase
{
public:
  DerivMesonSeqSource(const Kind& kind, const Params& params)
      : MesonSeqSourceBase(params), kind(kind), deriv_dir(params.deriv_dir), length(params.deriv_length)
  {
  }

  // The kernels may fill more than the sink's slice, but S takes their values on that slice alone
  // and stays zero elsewhere.
  LatticePropagator operator()(const GaugeField& u, const ForwardHeaders& forward_headers,
                               const multi1d<LatticePropagator>& forward_props) override
  {
    const LatticePropagator& F = check1Args(kind.className, forward_props);
    setTSrce(forward_headers);
    const LatticeComplex ph = conj(phases());
    const auto threePt = byDerivative(&Self::threePtNabla, &Self::threePtD, &Self::threePtB);

    LatticePropagator S = zero;
    for (const auto& [weight, gamma, j] : kind.terms(deriv_dir))
      S[sinkSlice()] += Real(weight * sign_g5adjGfg5(gamma)) * (Gamma(gamma) * (this->*threePt)(F, ph, u, j));
    return S;
  }

  // Sums the same terms as operator(), with the weights as they are: the additional sign there
  // belongs to the open quark line. Here both quark lines are closed with gamma_insertion at the
  // source, and the sum is projected on the momentum at the end.
  Complex twoPtSink(const GaugeField& u, const ForwardHeaders& forward_headers,
                    const multi1d<LatticePropagator>& forward_props, int gamma_insertion) override
  {
    const LatticePropagator& F = check1Args(kind.className, forward_props);
    setTSrce(forward_headers);
    const auto twoPt = byDerivative(&Self::twoPtNabla, &Self::twoPtD, &Self::twoPtB);

    LatticeComplex corr = zero;
    for (const auto& [weight, gamma, j] : kind.terms(deriv_dir))
      corr += Real(weight) * (this->*twoPt)(F, u, j, gamma, gamma_insertion);
    return momentumProject(corr);
  }

private:
  using Self = DerivMesonSeqSource;
  using Quark = LatticePropagator;

  // Works for the three-point and for the two-point kernels. Kernel is deduced from all three
  // arguments, so the kernels of one family must keep identical signatures.
  template <class Kernel> Kernel byDerivative(Kernel ofNabla, Kernel ofD, Kernel ofB) const
  {
    return kind.derivative == Derivative::NABLA ? ofNabla : kind.derivative == Derivative::D ? ofD : ofB;
  }

  // Where the fields below are set: on the sink's slice, unless a derivative may leave it.
  const Subset& region() const
  {
    // Derivatives along space stay within a slice if the decay direction is the fourth one, and
    // the slice suffices: decay direction 3 with deriv_dir 1, for example. With decay direction 0
    // a derivative may read neighbouring slices, so intermediate fields are needed on the whole
    // lattice. A deriv_dir of -1 never equals the decay direction.
    return getDecayDir() < spaceDirections || deriv_dir == getDecayDir() ? all : sinkSlice();
  }
  Quark field(const auto& formula) const { return evaluatedOn(region(), formula); }

  Quark nabla(const Quark& F, const GaugeField& u, int mu) const { return rightNabla(F, u, mu, length, region()); }

  // The derivatives act on both quarks of the meson: summed by parts, those of the open line act on F and on the
  // conjugate phases ph.
  Quark threePtNabla(const Quark& F, const LatticeComplex& ph, const GaugeField& u, int mu) const
  {
    // The first part is the derivative of F itself, the second the one moved from the other quark.
    // The minus in twoPtNabla becomes a plus here, since summing by parts changes the sign of one
    // derivative.
    return field(ph * nabla(F, u, mu) + nabla(field(ph * F), u, mu));
  }

  Quark threePtD(const Quark& F, const LatticeComplex& ph, const GaugeField& u, int mu) const
  {
    // Formed once for all pairs, as it does not depend on k or j.
    const Quark phF = field(ph * F);
    Quark X;
    // The sum below starts from this, and only region() is ever set.
    X[region()] = zero;
    forPairsAcross(mu, [&](int k, int j) {
      const Quark dF = nabla(F, u, k);
      // The three parts match those of twoPtD: both derivatives on F, both moved to ph * F, and
      // one on each. Moving two keeps the sign, while moving one flips it, so the -2 of the mixed
      // part there is +2 here. The inner sum goes through field() because the outer derivative
      // needs its values at neighbouring sites.
      X[region()] += ph * nabla(dF, u, j) + nabla(field(nabla(phF, u, k) + 2.0 * ph * dF), u, j);
    });
    return X;
  }

  Quark threePtB(const Quark& F, const LatticeComplex& ph, const GaugeField& u, int mu) const
  {
    // twoPtB applies B to one quark only, so there is a single part here, with B on the product of
    // the phases and F and with a minus sign.
    return rightB(field(-ph * F), u, mu, length, region());
  }

  // g1 is the gamma matrix at the sink, g2 that at the source.
  LatticeComplex twoPtNabla(const Quark& F, const GaugeField& u, int mu, int g1, int g2) const
  {
    // F serves as both quarks of the meson; the derivative to the right minus that to the left
    // gives the two traces.
    const Quark dF = nabla(F, u, mu);
    return mesonTrace(dF, g1, F, g2) - mesonTrace(F, g1, dF, g2);
  }

  LatticeComplex twoPtD(const Quark& F, const GaugeField& u, int mu, int g1, int g2) const
  {
    const Quark DF = rightD(F, u, mu, length, region());
    LatticeComplex corr = mesonTrace(DF, g1, F, g2) + mesonTrace(F, g1, DF, g2);
    // The mixed part of the second derivative, with one on each quark. The pairs come in both
    // orders, so each quark gets either direction once.
    forPairsAcross(mu, [&](int k, int j) { corr -= 2.0 * mesonTrace(nabla(F, u, k), g1, nabla(F, u, j), g2); });
    return corr;
  }

  LatticeComplex twoPtB(const Quark& F, const GaugeField& u, int mu, int g1, int g2) const
  {
    return mesonTrace(F, g1, rightB(F, u, mu, length, region()), g2);
  }

  // Refers to a row of the table kinds, which lives as long as the program.
  const Kind& kind;
  int deriv_dir, length;
};

// The representation decides which elements the input must have, so hasComponents is set before
// the read. The caller gets a new object to own.
MesonSeqSourceBase* Kind::create(XMLReader& xml, const std::string& path) const
{
  Params params;
  params.hasComponents = hasComponents();
  read(xml, path, params);
  return new DerivMesonSeqSource(*this, params);
}

// Each row holds the name for the input, the class name passed to the argument check, the gamma
// matrices, the derivative and the representation. A1 occurs with NABLA and B, A2 with D: these
// are the representations for which coupling contracts the two indices.
constexpr Kind kinds[] = {
    {"a0-pionxNABLA_T1", "MesA0PionxNablaT1SeqSrc", pion, Derivative::NABLA, T1},
    {"a0-a0xNABLA_T1", "MesA0A0xNablaT1SeqSrc", a0, Derivative::NABLA, T1},
    {"a0-a0_2xNABLA_T1", "MesA0A02xNablaT1SeqSrc", a0_2, Derivative::NABLA, T1},
    {"a0-pion_2xNABLA_T1", "MesA0Pion2xNablaT1SeqSrc", pion_2, Derivative::NABLA, T1},
    {"a0-rhoxNABLA_A1", "MesA0RhoxNablaA1SeqSrc", rho, Derivative::NABLA, A1},
    {"a0-rhoxNABLA_T1", "MesA0RhoxNablaT1SeqSrc", rho, Derivative::NABLA, T1},
    {"a0-rhoxNABLA_T2", "MesA0RhoxNablaT2SeqSrc", rho, Derivative::NABLA, T2},
    {"a0-rhoxNABLA_E", "MesA0RhoxNablaESeqSrc", rho, Derivative::NABLA, E},
    {"a0-rho_2xNABLA_A1", "MesA0Rho2xNablaA1SeqSrc", rho_2, Derivative::NABLA, A1},
    {"a0-rho_2xNABLA_T1", "MesA0Rho2xNablaT1SeqSrc", rho_2, Derivative::NABLA, T1},
    {"a0-rho_2xNABLA_T2", "MesA0Rho2xNablaT2SeqSrc", rho_2, Derivative::NABLA, T2},
    {"a0-rho_2xNABLA_E", "MesA0Rho2xNablaESeqSrc", rho_2, Derivative::NABLA, E},
    {"a0-a1xNABLA_A1", "MesA0A1xNablaA1SeqSrc", a1, Derivative::NABLA, A1},
    {"a0-a1xNABLA_T1", "MesA0A1xNablaT1SeqSrc", a1, Derivative::NABLA, T1},
    {"a0-a1xNABLA_T2", "MesA0A1xNablaT2SeqSrc", a1, Derivative::NABLA, T2},
    {"a0-a1xNABLA_E", "MesA0A1xNablaESeqSrc", a1, Derivative::NABLA, E},
    {"a0-b1xNABLA_A1", "MesA0B1xNablaA1SeqSrc", b1, Derivative::NABLA, A1},
    {"a0-b1xNABLA_T1", "MesA0B1xNablaT1SeqSrc", b1, Derivative::NABLA, T1},
    {"a0-b1xNABLA_T2", "MesA0B1xNablaT2SeqSrc", b1, Derivative::NABLA, T2},
    {"a0-b1xNABLA_E", "MesA0B1xNablaESeqSrc", b1, Derivative::NABLA, E},
    {"a0-pionxD_T2", "MesA0PionxDT2SeqSrc", pion, Derivative::D, T2},
    {"a0-a0xD_T2", "MesA0A0xDT2SeqSrc", a0, Derivative::D, T2},
    {"a0-a0_2xD_T2", "MesA0A02xDT2SeqSrc", a0_2, Derivative::D, T2},
    {"a0-pion_2xD_T2", "MesA0Pion2xDT2SeqSrc", pion_2, Derivative::D, T2},
    {"a0-a1xD_A2", "MesA0A1xDA2SeqSrc", a1, Derivative::D, A2},
    {"a0-a1xD_T1", "MesA0A1xDT1SeqSrc", a1, Derivative::D, T1},
    {"a0-a1xD_T2", "MesA0A1xDT2SeqSrc", a1, Derivative::D, T2},
    {"a0-a1xD_E", "MesA0A1xDESeqSrc", a1, Derivative::D, E},
    {"a0-b1xD_A2", "MesA0B1xDA2SeqSrc", b1, Derivative::D, A2},
    {"a0-b1xD_T1", "MesA0B1xDT1SeqSrc", b1, Derivative::D, T1},
    {"a0-b1xD_T2", "MesA0B1xDT2SeqSrc", b1, Derivative::D, T2},
    {"a0-b1xD_E", "MesA0B1xDESeqSrc", b1, Derivative::D, E},
    {"a0-rhoxD_A2", "MesA0RhoxDA2SeqSrc", rho, Derivative::D, A2},
    {"a0-rhoxD_T1", "MesA0RhoxDT1SeqSrc", rho, Derivative::D, T1},
    {"a0-rhoxD_T2", "MesA0RhoxDT2SeqSrc", rho, Derivative::D, T2},
    {"a0-rhoxD_E", "MesA0RhoxDESeqSrc", rho, Derivative::D, E},
    {"a0-rho_2xD_A2", "MesA0Rho2xDA2SeqSrc", rho_2, Derivative::D, A2},
    {"a0-rho_2xD_T1", "MesA0Rho2xDT1SeqSrc", rho_2, Derivative::D, T1},
    {"a0-rho_2xD_T2", "MesA0Rho2xDT2SeqSrc", rho_2, Derivative::D, T2},
    {"a0-rho_2xD_E", "MesA0Rho2xDESeqSrc", rho_2, Derivative::D, E},
    {"a0-pionxB_T1", "MesA0PionxBT1SeqSrc", pion, Derivative::B, T1},
    {"a0-a0xB_T1", "MesA0A0xBT1SeqSrc", a0, Derivative::B, T1},
    {"a0-a0_2xB_T1", "MesA0A02xBT1SeqSrc", a0_2, Derivative::B, T1},
    {"a0-pion_2xB_T1", "MesA0Pion2xBT1SeqSrc", pion_2, Derivative::B, T1},
    {"a0-rhoxB_A1", "MesA0RhoxBA1SeqSrc", rho, Derivative::B, A1},
    {"a0-rhoxB_T1", "MesA0RhoxBT1SeqSrc", rho, Derivative::B, T1},
    {"a0-rhoxB_T2", "MesA0RhoxBT2SeqSrc", rho, Derivative::B, T2},
    {"a0-rhoxB_E", "MesA0RhoxBESeqSrc", rho, Derivative::B, E},
    {"a0-rho_2xB_A1", "MesA0Rho2xBA1SeqSrc", rho_2, Derivative::B, A1},
    {"a0-rho_2xB_T1", "MesA0Rho2xBT1SeqSrc", rho_2, Derivative::B, T1},
    {"a0-rho_2xB_T2", "MesA0Rho2xBT2SeqSrc", rho_2, Derivative::B, T2},
    {"a0-rho_2xB_E", "MesA0Rho2xBESeqSrc", rho_2, Derivative::B, E},
    {"a0-a1xB_A1", "MesA0A1xBA1SeqSrc", a1, Derivative::B, A1},
    {"a0-a1xB_T1", "MesA0A1xBT1SeqSrc", a1, Derivative::B, T1},
    {"a0-a1xB_T2", "MesA0A1xBT2SeqSrc", a1, Derivative::B, T2},
    {"a0-a1xB_E", "MesA0A1xBESeqSrc", a1, Derivative::B, E},
    {"a0-b1xB_A1", "MesA0B1xBA1SeqSrc", b1, Derivative::B, A1},
    {"a0-b1xB_T1", "MesA0B1xBT1SeqSrc", b1, Derivative::B, T1},
    {"a0-b1xB_T2", "MesA0B1xBT2SeqSrc", b1, Derivative::B, T2},
    {"a0-b1xB_E", "MesA0B1xBESeqSrc", b1, Derivative::B, E},
};
} // namespace

// The table is a template argument, so rows added to it are registered without a change here.
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerSeqSources<kinds>});
}
} // namespace Kestrel::DerivMesonSeqSourceEnv
