// Fields and checks for the tests of five-dimensional operators and actions.
#pragma once

#include "test_wilson.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "actions/ferm/linop/slice_linop.h"
#include "fermact5d.h"

#include <complex>

using Field5 = multi1d<LatticeFermion>;
using Operator5 = LinearOperatorArray<LatticeFermion>;
// These helpers make random five-dimensional fields and gauge states, and hold an operator to what
// it must satisfy: MINUS is the adjoint of PLUS, the lane versions agree with plain application,
// and deriv agrees with a difference of matrix elements. The checks share applied, product and
// distance, and compare on the operator's own subset. The lattice must be set before links or
// fields are drawn, as OnRandomLinks and smallState do.
constexpr PlusMinus bothSigns[] = {PLUS, MINUS};
constexpr double M5 = 1.7, m_q = 0.13;

inline Field5 randomField(int N5)
{
  Field5 psi(N5);
  for (LatticeFermion& slice : psi) gaussian(slice);
  return psi;
}
template <class Operator, class Field> Field applied(const Operator& M, const Field& psi, PlusMinus isign = PLUS)
{
  Field chi = M.newField();
  M(chi, psi, isign);
  return chi;
}
// Relative to the norm of b, which therefore must not vanish on s. a is taken by value because the
// difference overwrites it.
inline double distance(Field5 a, const Field5& b, const OrderedSubset& s = all)
{
  for (int i = 0; i < a.size(); ++i) a[i][s] -= b[i];
  return std::sqrt(toDouble(norm2(a, s) / norm2(b, s)));
}
inline double distance(const LatticeFermion& a, const LatticeFermion& b)
{
  return std::sqrt(toDouble(norm2(a - b) / norm2(b)));
}
inline std::complex<double> product(const LatticeFermion& a, const LatticeFermion& b, const OrderedSubset& s)
{
  const Complex z = innerProduct(a, b, s);
  return {toDouble(real(z)), toDouble(imag(z))};
}
inline std::complex<double> product(const Field5& a, const Field5& b, const OrderedSubset& s)
{
  std::complex<double> z = 0;
  for (int i = 0; i < a.size(); ++i) z += product(a[i], b[i], s);
  return z;
}
// How far MINUS is from the adjoint of PLUS.
template <class Operator, class Field> double adjointError(const Operator& M, const Field& chi, const Field& psi)
{
  // For an exact adjoint (chi, M psi) equals (M^dag chi, psi) and the ratio is 1. It is a complex
  // ratio, so a wrong phase counts as much as a wrong size.
  return std::abs(product(chi, applied(M, psi), M.subset()) / product(applied(M, chi, MINUS), psi, M.subset()) - 1.0);
}

class OnRandomLinks : public testing::Test
{
protected:
  void SetUp() override
  {
    setLattice(4, 2, 4, 6);
    // Seeding comes before the links are drawn, so each test of the fixture starts from the same
    // ones.
    RNG::setrn(11);
    u = randomGauge();
    state = stateOf(u, -1);
  }
  GaugeField u;
  State state;
};

// Also on the direction of the conjugate gradient, p = r + b p, and with every choice of what commutes with D.
void checkLanes(const auto& M)
{
  const int N5 = M.size();
  const Field5 x = randomField(N5), y = randomField(N5);
  const auto inLanes = [&](const Field5& f) { return LaneFermion(M.subset(), f); };
  const auto check = [&](const auto& apply, const Field5& expected) {
    LaneFermion chi(M.subset(), N5);
    LaneResult<LatticeFermion> result(chi);
    apply(result);
    Field5 found = expected;
    chi.unpack(found);
    EXPECT_LT(distance(found, expected, M.subset()), 1e-14) << "N5 " << N5;
  };
  for (const PlusMinus isign : bothSigns)
    check([&](auto& chi) { M.applyToLanes(chi, inLanes(x), isign); }, applied(M, x, isign));

  LaneFermion psi = inLanes(x), p = inLanes(y), r = inLanes(x);
  const LaneReals one(std::vector(N5, 1.0));
  Field5 sum = x;
  sum += y;
  // With b = 1, r = x and p = y the direction is x + y, so the result must be that of M on sum.
  check([&](auto& chi) { M.applyToDirection(chi, {psi, p, r, one, one}); }, applied(M, sum));
}

// deriv is the derivative by U with U^dag held fixed. Along V it is half of that along V less i times that along iV.
void checkForce(const GaugeField& u, int N5, const auto& make)
{
  GaugeField V(Nd);
  for (auto& v : V) gaussian(v);
  const Field5 chi = randomField(N5), psi = randomField(N5);
  for (const PlusMinus isign : bothSigns) {
    const auto along = [&](const Complex& direction) {
      const auto at = [&](double h) {
        GaugeField w = u;
        for (int mu = 0; mu < Nd; ++mu) w[mu] += h * direction * V[mu];
        const auto M = make(stateOf(w));
        return product(chi, applied(M, psi, isign), M.subset());
      };
      // The step from -0.5 to 0.5 is 1, so nothing has to be divided out, and a quadratic term
      // adds a quarter of itself at both ends and cancels.
      return at(0.5) - at(-0.5); // exact, since no operator is more than quadratic in the links
    };
    // Along iV the part from U gains a factor i and the part from U^dag a factor -i. Subtracting i
    // times the second difference thus doubles the first part and removes the other, and the
    // factor 0.5 undoes the doubling.
    const std::complex<double> expected =
        0.5 * (along(cmplx(Real(1), Real(0))) - std::complex<double>(0, 1) * along(cmplx(Real(0), Real(1))));
    GaugeField F;
    make(stateOf(u)).deriv(F, chi, psi, isign);
    Complex z = zero;
    for (int mu = 0; mu < Nd; ++mu) z += sum(trace(V[mu] * F[mu]));
    EXPECT_LT(std::abs(std::complex(toDouble(real(z)), toDouble(imag(z))) / expected - 1.0), 1e-10);
  }
}

inline State smallState()
{
  setLattice(2, 2, 4, 4);
  return stateOf(randomGauge());
}
void askForForce(const auto& M)
{
  GaugeField F;
  M.deriv(F, randomField(M.size()), randomField(M.size()), PLUS);
}

template <class ActionFactory> auto action(const std::string& name, const std::string& elements)
{
  // The factory finds only names already registered, so this has to come before createObject.
  WilsonTypeFermActsEnv::registerAll();
  XMLReader xml = document("<A><FermAct>" + name + "</FermAct>" + elements +
                           "<FermionBC><FermBC>PERIODIC_FERMBC</FermBC></FermionBC></A>");
  return Handle(ActionFactory::Instance().createObject(name, xml, "/A"));
}
inline GroupXML_t inverter(int MaxCG = 1000)
{
  XMLReader xml = document("<P><I><invType>CG_INVERTER</invType><RsdCG>1e-12</RsdCG><MaxCG>" + std::to_string(MaxCG) +
                           "</MaxCG></I></P>");
  XMLReader top(xml, "/P");
  return readXMLGroup(top, "I", "invType");
}
