#include "meas/hadron/baryon_2pt_w.h"

#include "meas/hadron/propagator_lanes.h"

#include <algorithm>
#include <map>

// A baryon's correlator is a sum of colour determinants of three elements a, b, c of the quark propagators, each with a
// spin at the sink and one at the source,
//   epsilon(i, j, k) epsilon(l, m, n) a(i, l) b(j, m) c(k, n),
// weighted by entries of T and Cg. In the basis where gamma_4 is diagonal these matrices are nearly empty: the sixteen
// baryons of barhqlq share 130 determinants of 57 diquarks, 27000 flops a site, where a diquark with all its spins
// takes 18000.
namespace Kestrel {
namespace {
using Weight = RComplex<double>;
using Element = int; // of the two propagators: (quark, row, column) as digits to base 4

struct Determinant
{
  Element third;
  std::vector<std::pair<int, Weight>> baryons; // where it is added
};
struct Diquark
{
  Element a, b;
  std::vector<Determinant> determinants;
};

// R = gamma_4 + gamma_5 takes one basis to the other and back: R R = 2. With the propagators as R S R and the spin
// matrices as R M R / 4, contractions keep their values.
SpinMatrix rotated(const SpinMatrix& M)
{
  const SpinMatrix one = 1.0, R = Gamma(8) * one + Gamma(15) * one;
  return 0.25 * (R * M * R);
}
WREN_INLINE void rotate(LanePropagator& q)
{
  const auto sumAndDifference = [](auto& a, auto& b) {
    const auto difference = a - b;
    a = a + b;
    b = difference;
  };
  for (int s = 0; s < Ns; ++s)
    for (int t = 0; t < Ns / 2; ++t) sumAndDifference(q.elem(s, t), q.elem(s, t + 2));
  for (int s = 0; s < Ns / 2; ++s)
    for (int t = 0; t < Ns; ++t) sumAndDifference(q.elem(s, t), q.elem(s + 2, t));
}

struct Entry
{
  int row, column;
  Weight value;
};
std::vector<Entry> entriesOf(const SpinMatrix& M)
{
  std::vector<Entry> entries;
  for (int s = 0; s < Ns; ++s)
    for (int t = 0; t < Ns; ++t)
      if (const Weight z = M.elem().elem(s, t).elem(); z.real() != 0 || z.imag() != 0) entries.push_back({s, t, z});
  return entries;
}

using Triple = std::array<Element, 3>;                   // in increasing order: a determinant has no other
using Triples = std::map<Triple, std::map<int, Weight>>; // the weight in each baryon

void addTerm(Triples& triples, int n, const Baryon& baryon, const BaryonTerm& term, bool sameQuark)
{
  const auto element = [sameQuark](int quark, int row, int column) {
    return ((sameQuark ? 0 : quark) * Ns + row) * Ns + column;
  };
  const std::vector<Entry> T = entriesOf(rotated(baryon.T)), Cg = entriesOf(rotated(baryon.Cg));
  const bool direct = term.joining == BaryonTerm::DIRECT;
  for (const Entry& t : T)
    for (const Entry& source : Cg)
      for (const Entry& sink : Cg) {
        Triple triple{element(term.q, t.column, direct ? t.row : source.column), element(term.x, sink.row, source.row),
                      element(term.y, sink.column, direct ? source.column : t.row)};
        std::sort(triple.begin(), triple.end());
        Weight& weight = triples[triple].emplace(n, Weight(0, 0)).first->second;
        weight = weight + term.weight * (t.value * source.value * sink.value);
      }
}

// Again and again the diquark that serves most of the determinants left.
std::vector<Diquark> groupByDiquark(Triples triples)
{
  const auto diquarksOf = [](const Triple& q) {
    return std::array<std::array<Element, 3>, 3>{{{q[0], q[1], q[2]}, {q[0], q[2], q[1]}, {q[1], q[2], q[0]}}};
  };
  std::vector<Diquark> diquarks;
  while (!triples.empty()) {
    std::map<std::pair<Element, Element>, int> uses;
    for (const auto& [triple, weights] : triples)
      for (const auto& [a, b, third] : diquarksOf(triple)) ++uses[{a, b}];
    const auto best =
        std::max_element(uses.begin(), uses.end(), [](const auto& x, const auto& y) { return x.second < y.second; });
    Diquark& diquark = diquarks.emplace_back(Diquark{best->first.first, best->first.second, {}});

    std::erase_if(triples, [&](const auto& entry) {
      for (const auto& [a, b, third] : diquarksOf(entry.first))
        if (a == diquark.a && b == diquark.b) {
          diquark.determinants.push_back({third, {entry.second.begin(), entry.second.end()}});
          return true;
        }
      return false;
    });
  }
  return diquarks;
}

std::vector<Diquark> plan(const std::vector<Baryon>& baryons, bool sameQuark)
{
  Triples triples;
  for (std::size_t n = 0; n < baryons.size(); ++n)
    for (const BaryonTerm& term : baryons[n].kind) addTerm(triples, static_cast<int>(n), baryons[n], term, sameQuark);
  for (auto& [triple, weights] : triples)
    std::erase_if(weights, [](const auto& w) { return w.second.real() == 0 && w.second.imag() == 0; });
  std::erase_if(triples, [](const auto& entry) { return entry.second.empty(); });
  return groupByDiquark(std::move(triples));
}
} // namespace

multi1d<LatticeComplex> baryon2pt(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
                                  const std::vector<Baryon>& baryons)
{
  const bool sameQuark = &quark_prop_1 == &quark_prop_2;
  const std::vector<Diquark> diquarks = plan(baryons, sameQuark);
  const int count = static_cast<int>(baryons.size());

  multi1d<LatticeComplex> b_prop(count);
  std::vector<LaneComplex> corr(count);
  forEachSiteInLanes(all, [&](const LaneSites& lanes) { // reads 4608 bytes a site
    LanePropagator quarks[2];
    load(quarks[0], quark_prop_1, lanes);
    rotate(quarks[0]);
    if (!sameQuark) {
      load(quarks[1], quark_prop_2, lanes);
      rotate(quarks[1]);
    }
    const auto element = [&quarks](Element e) -> const auto&
    {
      return quarks[e / (Ns * Ns)].elem(e / Ns % Ns, e % Ns);
    };

    for (LaneComplex& z : corr) zero_rep(z);
    for (const auto& [a, b, determinants] : diquarks) {
      const auto diquark = quarkContractXX(element(a), element(b));
      for (const auto& [third, uses] : determinants) {
        const LaneComplex determinant = TraceColorOfProduct()(diquark, element(third)).elem();
        for (const auto& [n, weight] : uses) corr[n] = corr[n] + weight * determinant;
      }
    }
    for (int n = 0; n < count; ++n) store(corr[n], b_prop[n], lanes);
  });
  return b_prop;
}

namespace Baryon2PtContractions {
namespace {
using enum BaryonTerm::Joining;
using enum BaryonTerm::Quark;
} // namespace

const BaryonKind sigma{{1, DIRECT, q2, q1, q2}, {1, EXCHANGE, q2, q1, q2}};
const BaryonKind xi{{1, DIRECT, q1, q1, q2}, {1, EXCHANGE, q1, q1, q2}};
const BaryonKind lambdaNaive{{1, DIRECT, q1, q2, q2}};
const BaryonKind lambda{{1, DIRECT, q1, q2, q2}, {1, EXCHANGE, q1, q2, q2}, {1, EXCHANGE, q2, q2, q1}};
const BaryonKind sigmast{{2, DIRECT, q2, q1, q2},
                         {2, EXCHANGE, q2, q1, q2},
                         {2, EXCHANGE, q2, q2, q1},
                         {2, EXCHANGE, q1, q2, q2},
                         {1, DIRECT, q1, q2, q2}};

#define KESTREL_BARYON_2PT(name, kind)                                                                                 \
  LatticeComplex name(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,                    \
                      const SpinMatrix& T, const SpinMatrix& Cg)                                                       \
  {                                                                                                                    \
    return std::move(baryon2pt(quark_prop_1, quark_prop_2, {{kind, T, Cg}})[0]);                                       \
  }
KESTREL_BARYON_2PT(sigma2pt, sigma)
KESTREL_BARYON_2PT(xi2pt, xi)
KESTREL_BARYON_2PT(lambdaNaive2pt, lambdaNaive)
KESTREL_BARYON_2PT(lambda2pt, lambda)
KESTREL_BARYON_2PT(sigmast2pt, sigmast)
#undef KESTREL_BARYON_2PT
} // namespace Baryon2PtContractions
} // namespace Kestrel
