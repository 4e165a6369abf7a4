/*
 * Computes the nucleon operator in two ways from the same diquark: as fields over the lattice for
 * three given quarks, or as momentum sums for all dilutions of three quark lines. Both smear the
 * quarks with links that the constructor has smeared once. For the sums, NucleonSums goes through
 * the smeared lines block by block, keeps a result for each choice of the third quark and adds it
 * up over the nodes; an ordering is then only read out of this store.
 */
#include "meas/stochastic/simple_baryon_operator_w.h"

#include "meas/smear/link_smearing_aggregate.h"
#include "meas/stochastic/site_block.h"
#include "registration.h"

namespace Kestrel::SimpleBaryonOperatorEnv {
namespace {
// d_c = eps_abc q1_a^T C gamma_5 q2_b, from the four entries of C gamma_5 = Gamma(5). Both factors are antisymmetric,
// so that q1 and q2 may change places.
template <class Number> WREN_INLINE auto diquark(const SpinVectorOf<Number>& q1, const SpinVectorOf<Number>& q2)
{
  PColorVector<RComplex<Number>, Nc> d;
  unrolled<Nc>([&](int c) WREN_INLINE_LAMBDA {
    // These are the other two colours in cyclic order: c = 0 takes a = 1, b = 2, and c = 1 takes a
    // = 2, b = 0. The product with a and b exchanged carries the minus sign of eps_abc.
    const int a = (c + 1) % Nc, b = (c + 2) % Nc;
    const auto term = [&](int s) WREN_INLINE_LAMBDA {
      const GammaMatrix& Cg5 = gammaMatrices[5];
      const auto &x = q1.elem(s), &y = q2.elem(Cg5.column[s]);
      return timesPowerOfI(Cg5.power[s], x.elem(a) * y.elem(b) - x.elem(b) * y.elem(a));
    };
    // One term for each row of C gamma_5 is enough, as a row has a single entry.
    d.elem(c) = term(0) + term(1) + term(2) + term(3);
  });
  return d;
}

// The sums of the nucleon for smeared dilutions, with each of the three lines as the third quark.
class NucleonSums
{
public:
  using Lines = BarNuclCg5::Lines;

  // Ends in a global sum, so every node must construct this object with lines and phases of the
  // same sizes.
  NucleonSums(const Lines& lines, const SftMom& phases)
      : n{int(lines[0].size()), int(lines[1].size()), int(lines[2].size())}, M(phases.numMomenta()),
        T(phases.numSlices()), sums(std::size_t(3) * n[0] * n[1] * n[2] * Ns * M * T, RComplex(0.0, 0.0))
  {
    SiteBlock::forEach(phases, [&](const SiteBlock& block) {
      const std::array quarks{block.take(lines[0]), block.take(lines[1]), block.take(lines[2])};
      // Three choices serve all six orderings, since the first two quarks may change places: 0 1 2
      // and 1 0 2 both read the sums of third = 2.
      for (int third = 0; third < 3; ++third) add(block, quarks, third);
    });
    sumOverNodes(sums);
  }

  BaryonOperator_t::BaryonOperatorInsertion_t ordering(const multi1d<int>& perm) const
  {
    BaryonOperator_t::BaryonOperatorInsertion_t ordering;
    ordering.elems.resize(n[perm[0]], n[perm[1]], n[perm[2]]);
    auto* element = ordering.elems.begin();
    Dilutions d;
    int &i = d[perm[0]], &j = d[perm[1]], &k = d[perm[2]];
    for (i = 0; i < n[perm[0]]; ++i)
      for (j = 0; j < n[perm[1]]; ++j)
        for (k = 0; k < n[perm[2]]; ++k, ++element) {
          // The Ns tables of an element lie one after another in the sums, so that sum can run on
          // from one table into the next.
          const RComplex<double>* sum = sums.data() + place(perm[2], d);
          element->mom_projs.resize(Ns);
          for (multi2d<Complex>& table : element->mom_projs) {
            table.resize(M, T);
            for (Complex& z : table) z.elem().elem().elem() = *sum++;
          }
        }
    return ordering;
  }

private:
  using Dilutions = std::array<int, 3>; // of the lines 0, 1, 2

  // Of the numbers [spin][momentum][slice].
  std::size_t place(int third, const Dilutions& d) const
  {
    // For n = {2, 3, 4}, third = 1 and d = {1, 0, 2}, ((1 * 2 + 1) * 3 + 0) * 4 + 2 = 38 groups of
    // Ns * M * T numbers come before. The cast at the front makes the whole product a std::size_t,
    // where an int could overflow.
    return (((std::size_t(third) * n[0] + d[0]) * n[1] + d[1]) * n[2] + d[2]) * Ns * M * T;
  }

  void add(const SiteBlock& block, const std::array<std::vector<SiteBlock::Quark>, 3>& quarks, int third)
  {
    // The other two lines, in cyclic order: third = 1 gives first = 2 and second = 0.
    const int first = (third + 1) % 3, second = (third + 2) % 3;
    SiteBlock::Colors pair;
    Dilutions d;
    int &i = d[first], &j = d[second], &k = d[third];
    for (i = 0; i < n[first]; ++i)
      for (j = 0; j < n[second]; ++j) {
        const SiteBlock::Quark &q1 = quarks[first][i], &q2 = quarks[second][j];
        // If either quark is zero on the block, so is the diquark, and the loop over the third
        // quark can be left out.
        if (q1.empty() || q2.empty()) continue;
        pair.resize(q1.size());
        for (std::size_t x = 0; x < q1.size(); ++x) pair[x] = diquark(q1[x], q2[x]);
        // Starting at the block's slice with stride T puts the sum for spin s and momentum p at
        // [s][p][slice]. A third quark that is zero here makes addProducts return at once.
        for (k = 0; k < n[third]; ++k)
          block.addProducts(sums.data() + place(third, d) + block.slice(), T, pair, quarks[third][k]);
      }
  }

  // The constructor sizes sums from n, M and T, so these must stay declared before it.
  const Dilutions n;
  const int M, T;
  std::vector<RComplex<double>> sums;
};

BaryonOperator<LatticeFermion>* barNuclCg5(XMLReader& xml, const std::string& path, const GaugeField& u)
{
  return new BarNuclCg5(Params(xml, path), u);
}
} // namespace

const std::string name = "NUCLEON";
bool registerAll() { return registerKind<BaryonOperatorFactory, barNuclCg5>(name); }

Params::Params(XMLReader& xml, const std::string& path)
{
  try {
    read(xml, path, *this);
  } catch (const std::string& e) {
    abortRun(name + ": Caught Exception in params: " + e);
  }
}

void Params::members(Members& m)
{
  m.version(2, name + ": parameter version ");
  m.echo("BaryonOperatorType", name);
  m.kind("SourceQuarkSmearing", "wvf_kind", source_quark_smearing);
  m.kind("SinkQuarkSmearing", "wvf_kind", sink_quark_smearing);
  m.kind("LinkSmearing", "LinkSmearingType", link_smearing);
}

BarNuclCg5::BarNuclCg5(const Params& p, const GaugeField& links) : params(p), u(links)
{
  const auto create = [](const GroupXML_t& group, const char* path) {
    return Handle<QuarkSmearing<T>>(createFromGroup<QuarkSmearingFactory<T>>({group.xml, group.id, path}));
  };
  try {
    WrenIO::cout << "Link smearing type = " << params.link_smearing.id << std::endl;
    // The links are smeared before any quark is, and each later quark smearing gets these links.
    smearLinks(u, params.link_smearing);
    sourceQuarkSmearing = create(params.source_quark_smearing, "/SourceQuarkSmearing");
    sinkQuarkSmearing = create(params.sink_quark_smearing, "/SinkQuarkSmearing");
  } catch (const std::string& e) {
    abortRun(name + ": Caught Exception smearing: " + e);
  }
}

// MINUS selects the smearing of the source and PLUS that of the sink. Any other value ends the run
// instead of passing for the sink.
const QuarkSmearing<LatticeFermion>& BarNuclCg5::smearing(PlusMinus isign) const
{
  if (isign != PLUS && isign != MINUS) abortRun(name + ": illegal isign");
  return isign == MINUS ? *sourceQuarkSmearing : *sinkQuarkSmearing;
}

void BarNuclCg5::quarkManip(multi1d<T>& q, const T& q1, const T& q2, const T& q3, PlusMinus isign) const
{
  q.resize(3);
  q[0] = q1, q[1] = q2, q[2] = q3;
  for (T& quark : q) smearing(isign)(quark, u);
}

// Smears its three quarks on every call, so a loop over dilutions would repeat work that project
// does once for each dilution.
multi1d<LatticeComplex> BarNuclCg5::operator()(const T& q1, const T& q2, const T& q3, PlusMinus isign) const
{
  multi1d<T> q;
  quarkManip(q, q1, q2, q3, isign);
  multi1d<LatticeComplex> b(Ns);
  forEachSite(all, [&](int x) {
    const auto d = diquark(q[0].elem(x), q[1].elem(x));
    for (int s = 0; s < Ns; ++s) {
      // The diquark has no open spin, so the spin of the result is that of the third quark.
      const auto& third = q[2].elem(x).elem(s);
      b[s].elem(x).elem().elem() = d.elem(0) * third.elem(0) + d.elem(1) * third.elem(1) + d.elem(2) * third.elem(2);
    }
  });
  return b;
}

LatticeComplex BarNuclCg5::operator()(const T&, const T&, const T&, int, PlusMinus) const
{
  abortRun("BarNuclCg5 operator not implemented at this moment");
}

// The smearing overwrites the dilutions in the parameter lines. Every node must call this because
// of the global sum, and announce runs on each of them, but nodes other than the primary return
// orderings without elements.
auto BarNuclCg5::project(Lines lines, const multi1d<multi1d<int>>& perms, PlusMinus isign, const SftMom& phases,
                         const std::function<void(int)>& announce) const -> Orderings
{
  // The length of the record depends only on the product of these three counts, so one check in
  // the order of the lines holds for every permutation.
  const int A = std::ssize(lines[0]), B = std::ssize(lines[1]), D = std::ssize(lines[2]);
  // What cannot be written is refused before the work.
  RecordSizes{perms.size(), {{B, D}, {A, Ns}, {phases.numMomenta(), phases.numSlices()}}}.length();

  for (std::vector<T>& line : lines)
    for (T& quark : line) smearing(isign)(quark, u);
  const NucleonSums sums(lines, phases);
  Orderings orderings(perms.size());
  for (int o = 0; o < perms.size(); ++o) {
    announce(o);
    if (Layout::primaryNode()) orderings[o] = sums.ordering(perms[o]);
  }
  return orderings;
}
} // namespace Kestrel::SimpleBaryonOperatorEnv
