// The baryon operators site by site, and the text file of group operators.
#include "test_smearing.h"

#include "meas/hadron/barspinmat_w.h"
#include "meas/smear/gaus_smear.h"
#include "meas/smear/link_smearing_aggregate.h"
#include "meas/sources/zN_src.h"
#include "meas/stochastic/baryon_operator_aggregate_w.h"
#include "meas/stochastic/group_baryon_file_w.h"
#include "meas/stochastic/simple_baryon_operator_w.h"
#include "util/ferm/diractodr.h"

#include <unistd.h>

#include <fstream>

namespace {
namespace Group = GroupBaryonOperatorEnv;
using Quark = LatticeFermion;

// Builds the XML group of a Gaussian quark smearing with 3 iterations that leaves direction 3
// alone. The same 3 and 3 stand in smeared(), so a change here has to be made there too.
std::string gauss(const std::string& name, double width)
{
  return tag(name, tag("wvf_kind", "GAUGE_INV_GAUSSIAN"), tag("wvf_param", width), tag("wvfIntPar", 3),
             tag("no_smear_dir", 3));
}
const std::string stout = tag("LinkSmearing", tag("LinkSmearingType", "STOUT_SMEAR"), tag("link_smear_num", 1),
                              tag("link_smear_fact", 0.1), tag("no_smear_dir", 3));

// The source width 0.7 and the sink width 1.2 differ on purpose for the tests: a mix-up of the two
// smearings changes the result.
auto nucleon(const GaugeField& u)
{
  BaryonOperatorEnv::registerAll();
  return make<BaryonOperatorFactory>(
      "NUCLEON", tag("version", 2) + gauss("SourceQuarkSmearing", 0.7) + gauss("SinkQuarkSmearing", 1.2) + stout, u);
}

Quark smeared(Quark q, const GaugeField& u, double width)
{
  gausSmear(u, q, Real(width), 3, 3);
  return q;
}

// Compares relative to b. The norms are squared, so 1e-24 allows a relative difference of 1e-12; a
// field b that is zero everywhere would fail even against itself, because the comparison is
// strict.
template <class T> void expectSame(const T& a, const T& b)
{
  EXPECT_LT(toDouble(norm2(a - b)), 1e-24 * toDouble(norm2(b)));
}

// What write(out) writes, without white space between the tags.
template <class Write> std::string textOf(Write write)
{
  XMLBufferWriter out;
  write(out);
  return withoutIndents(out);
}

TEST(Nucleon, IsTheSingletOfSmearedQuarksAndProjectsAsOneByOne)
{
  setLattice(4, 4, 4, 4);
  const GaugeField u = randomGauge();
  const auto op = nucleon(u);
  GaugeField fat = u;
  // The operator smears its links by itself, so the expected value needs the same stout links
  // before its quarks are smeared.
  smearLinks(fat, {stout, "STOUT_SMEAR", ""});
  BaryonOperator<Quark>::Lines lines;
  for (const int line : {0, 1, 1, 2, 2, 2}) lines[line].push_back(randomField<Quark>());

  for (const PlusMinus isign : {MINUS, PLUS}) {
    const auto q = [&](int line) { return smeared(lines[line][0], fat, isign == MINUS ? 0.7 : 1.2); };
    // The matrix goes onto the second quark once, so that the diquark becomes a plain sum over
    // equal spins s. The free spin i of the third quark is then the component of the operator.
    const Quark q1 = q(0), q2 = BaryonSpinMats::Cg5() * q(1), q3 = q(2);
    const multi1d<LatticeComplex> b = (*op)(lines[0][0], lines[1][0], lines[2][0], isign);
    ASSERT_EQ(b.size(), Ns);
    for (int i = 0; i < Ns; ++i) {
      LatticeComplex expected = zero;
      for (int s = 0; s < Ns; ++s) expected += colorContract(peekSpin(q1, s), peekSpin(q2, s), peekSpin(q3, i));
      expectSame(b[i], expected);
    }
  }

  BaryonOperator_t fast, plain;
  fast.perms.resize(1);
  fast.perms[0].resize(3);
  // One permutation that moves every line, so that a result stored in the unpermuted order would
  // not agree.
  std::ranges::copy(std::array{2, 0, 1}, fast.perms[0].begin());
  const SftMom phases(4, false, 3);
  fast.orderings = op->project(lines, fast.perms, PLUS, phases, [](int) {});
  // The qualified name calls the implementation of the base class even if the operator overrides
  // it. Both results have to agree number by number.
  plain.orderings = op->BaryonOperator::project(lines, fast.perms, PLUS, phases, [](int) {});
  if (!Layout::primaryNode()) return; // which alone has the numbers of both
  const multi1d<Complex> x = fast.serialize(), y = plain.serialize();
  // Four numbers of header come first. Then there are 6 combinations, Ns components, 33 momenta
  // and 4 time slices; the 33 are the integer momenta with squares up to 4, namely 1 + 6 + 12 + 8
  // + 6.
  ASSERT_EQ(x.size(), 4 + 6 * Ns * 33 * 4);
  for (int n = 0; n < x.size(); ++n) EXPECT_LT(toDouble(localNorm2(x[n] - y[n])), 1e-20);
}

TEST(Nucleon, WritesItsParametersWithItsKind)
{
  const std::string smearings = gauss("SourceQuarkSmearing", 0.7) + gauss("SinkQuarkSmearing", 1.2) + stout;
  const std::string expected = tag("Group", tag("version", 2), tag("BaryonOperatorType", "NUCLEON"), smearings);
  // The input group has another name and no operator type. The expected text has both, so the name
  // comes from the caller of writeXML and the type from the parameters.
  std::istringstream text(tag("Other", tag("version", 2), smearings));
  XMLReader xml(text);
  const SimpleBaryonOperatorEnv::Params params(xml, "/Other");
  EXPECT_EQ(textOf([&](XMLWriter& out) { params.writeXML(out, "Group"); }), expected);
}

TEST(OperatorRecords, GoIntoTheOpenElement)
{
  // The path "." writes into the element that is already open. It has to give the same text as
  // writing the record under its own name, without a second element in between.
  const auto inOpenElement = [](const auto& op) {
    const std::string text = textOf([&](XMLWriter& out) { push(out, "Op"), write(out, ".", op), pop(out); });
    EXPECT_EQ(text, textOf([&](XMLWriter& out) { write(out, "Op", op); }));
    EXPECT_TRUE(text.starts_with("<Op><version>1</version><mom2_max>5</mom2_max>")) << text;
  };
  inOpenElement(BaryonOperator_t{{}, 1, 2, 3, 5, 3, {}});
  inOpenElement(MesonOperator_t{"", "", 5, 3, 1, 2, {}});
}

// The first line holds the lattice size, two permutations of the quarks, the solution counts 24,
// 36 and 12, two named operators and the number of elementals. Each further line is one elemental
// with three spins counted from 1, three displacement codes, their length, and the number of
// terms, each an operator number and a complex coefficient.
const std::string operators = "4 4 4 16  2  0 1 2  2 0 1  1  7 8 9  24 36 12  2  5 G1g 6 Hu  3\n"
                              "9  1 2 3  0 -3 1  2  2  1 0.5 -1.5  0 2 0\n"
                              "9  3 4 1  2 0 0  1  1  0 1 1\n"
                              "9  3 3 4  0 0 0  5  1  1 1 1\n";

// The elementals in first and second point into first_ops and second_ops, so the operator arrays
// have to live as long as the elementals and must not be resized after the constructor.
struct GroupOperators
{
  Group::Params params;
  multi1d<Group::GroupBaryonOp> first_ops, second_ops;
  multi1d<Group::GroupBaryonQQQ> first, second;

  // From the text above with one piece replaced.
  explicit GroupOperators(const std::string& piece = "", const std::string& other = "")
  {
    setLattice(4, 4, 4, 4);
    BaryonOperatorEnv::registerAll();
    // The process number keeps test processes that run at the same time from overwriting each
    // other's file.
    const std::string file = fatalCaseFile("operators" + std::to_string(getpid()) + ".txt");
    if (Layout::primaryNode()) {
      std::ofstream out(file);
      // An empty piece is found at position 0 and replaced by nothing, which leaves the text as it
      // is. Otherwise the first match is replaced, and a piece that does not occur makes replace
      // throw.
      out << std::string(operators).replace(operators.find(piece), piece.size(), other);
      // One name for each solution: 24 + 36 + 12 = 72.
      for (int n = 0; n < 72; ++n) out << " soln" << n;
    }
    const std::string common = tag("version", 2) + tag("j_decay", 3) + gauss("SmearingParam", 0.9);
    std::istringstream text(
        tag("Group",
            tag("Param", tag("Name", "N"), tag("version", 2), tag("LattSize", "1 1"), tag("Baryon_type", "Nucleon"),
                tag("SourceSmearing", tag("version", 6), tag("Source", tag("SourceType", "SHELL_SOURCE"), common)),
                tag("SinkSmearing", tag("version", 5), tag("Sink", tag("SinkType", "SHELL_SINK"), common)), stout,
                tag("InputFileName", file)),
            tag("Cfg", tag("cfg_type", "UNIT"), tag("cfg_file", "none"))));
    XMLReader xml(text);
    params = Group::Params(xml, "/Group");
    params.gaugestuff.u = unitGauge();
    ReadTextInput(params, first_ops, second_ops, first, second);
    if (Layout::primaryNode()) std::filesystem::remove(file);
  }
};

bool is(const Complex& z, double re, double im) { return toDouble(real(z)) == re && toDouble(imag(z)) == im; }

TEST(GroupBaryon, TextFileFillsParametersOperatorsAndElementals)
{
  GroupOperators g;
  // The second permutation, 2 0 1, picks from the sizes 24, 36, 12 and gives 12, 24, 36.
  EXPECT_TRUE(std::ranges::equal(g.params.dilution_sizes[1], std::array{12, 24, 36}));
  // The third quark owns the last 12 names, and its last one is number 24 + 36 + 11 = 71.
  EXPECT_EQ(g.params.qprop.Quarks[2].Soln_file_names[11], "soln71");
  EXPECT_EQ(g.second[2].params.op_names[1], "Hu");
  EXPECT_EQ(g.second[2].params.qprop.Quarks.size(), 0);
  EXPECT_EQ(g.first[0].ops[0], &g.first_ops[1]);
  EXPECT_EQ(g.second[0].ops[1], &g.second_ops[0]);
  // The second set has the coefficients of the first up to a sign. Elementals with one, two and
  // three spins above 2 get minus, plus and minus, as spins 1 2 3, 3 4 1 and 3 3 4 show.
  EXPECT_TRUE(is(g.first[0].coeffs[0], 0.5, -1.5) && is(g.second[0].coeffs[0], -0.5, 1.5));
  EXPECT_TRUE(is(g.second[1].coeffs[0], 1, 1) && is(g.second[2].coeffs[0], -1, -1));
  // The file gives this elemental the length 5, but a quark with displacement code 0 is not moved
  // and keeps length 0.
  EXPECT_EQ(g.first[2].quarks[0].disp_len, 0);

  const multi1d<Complex> packed = g.second_ops[1].op.serialize();
  ASSERT_EQ(packed.size(), 4 + 6 * 16);
  EXPECT_TRUE(is(packed[0], 1, 0) && is(packed[1], 3, 1) && is(packed[2], 2, 1) && is(packed[3], 1, 16));
  EXPECT_TRUE(is(packed[99], 0, 0));
}

TEST(GroupBaryon, SolutionsAndDilutionsAreReadIntoTheParametersWhichWriteTheirSizes)
{
  GroupOperators g;
  const auto files = [](const auto&... names) { return tag("elem", tag("Soln_file_names", tag("elem", names)...)); };
  const std::string masks = tag("spatial_mask_size", "2 2 1") + tag("spatial_mask", tag("elem", "1 0 0")) +
                            tag("spin_mask", "1 3") + tag("color_mask", "2");
  std::istringstream text(tag("More", tag("Qprops", tag("Quarks", files("a"), files("b", "c"))),
                              tag("Cfg", tag("cfg_type", "DISORDERED"), tag("cfg_file", "links")),
                              tag("DilutionScheme", tag("elem", masks))));
  XMLReader xml(text);
  // Reads into parameters that the text file has already filled. The three quark lists are
  // replaced by the two given here.
  read(xml, "/More", g.params);

  ASSERT_EQ(g.params.qprop.Quarks.size(), 2);
  EXPECT_TRUE(std::ranges::equal(g.params.qprop.Quarks[1].Soln_file_names, std::array{"b", "c"}));
  EXPECT_EQ(g.params.gaugestuff.cfg.cfg_file, "links");
  ASSERT_EQ(g.params.dilutions.size(), 1);
  EXPECT_TRUE(std::ranges::equal(g.params.dilutions[0].spin_mask, std::array{1, 3}));
  EXPECT_TRUE(std::ranges::equal(g.params.dilutions[0].color_mask, std::array{2}));

  g.params.input_file_name = "operators";
  EXPECT_EQ(textOf([&](XMLWriter& out) { write(out, "P", g.params); }),
            tag("P", tag("version", 2), tag("nrow", "4 4 4 16"), tag("InputFileName", "operators"), tag("mom2_max", 0),
                tag("j_decay", 3)));
}

TEST(GroupBaryon, ElementalOnTheUnitFieldIsTheSingletOfShiftedQuarks)
{
  // Makes the displacement length 3, on an extent of 4: three hops one way differ from three the
  // other way, whereas two would reach the same site.
  const GroupOperators g("0 -3 1  2", "0 -3 1  3");
  const Quark q[3] = {randomField<Quark>(), randomField<Quark>(), randomField<Quark>()};
  Quark f[3];
  for (int i = 0; i < 3; ++i) f[i] = adj(DiracToDRMat()) * q[i];
  // The codes are 0, -3 and 1. Quark 0 stays, quark 1 is shifted backward in direction 2 and quark
  // 2 forward in direction 0; a code counts directions from 1 and its sign gives the sense. On the
  // unit field no links enter.
  for (int hop = 0; hop < 3; ++hop) f[1] = Quark(shift(f[1], BACKWARD, 2)), f[2] = Quark(shift(f[2], FORWARD, 0));
  const auto singlet = [&] {
    return LatticeComplex(colorContract(peekSpin(f[0], 0), peekSpin(f[1], 1), peekSpin(f[2], 2)));
  };
  expectSame(g.first[0](q[0], q[1], q[2], PLUS)[0], singlet());
  // The first set is compared before this smearing and the second after it. Neither result
  // contains the coefficient of a term, although second[0] has -0.5 + 1.5 i.
  for (Quark& quark : f) quark = smeared(quark, unitGauge(), 0.9);
  expectSame(g.second[0](q[0], q[1], q[2], 7, MINUS), singlet());
}

TEST(GroupBaryon, DilutionsAddUpToTheNoiseAndLeaveTheGenerator)
{
  setLattice(4, 4, 4, 4);
  std::istringstream text(tag("D", tag("spatial_mask_size", "2 1 1"), tag("spatial_mask", tag("elem", "0 0 0")),
                              tag("spin_mask", "0 1 2 3"), tag("color_mask", "0 1 2")));
  XMLReader xml(text);
  Group::Params::dilution_t d;
  read(xml, "/D", d);
  d.ran_seed = 77;
  Seed before, after;
  RNG::savern(before);
  Quark sum = zero, noise;
  // Four time slices times two positions of the spatial mask cover the lattice, as the masks hold
  // all spins and colours. The reference x is bound and set back to 0 on each time slice.
  for (d.t_source = 0; d.t_source < 4; ++d.t_source)
    for (int& x = d.spatial_mask[0][0] = 0; x < 2; ++x) sum += Group::GroupBaryonQQQ()(d);
  RNG::savern(after);
  EXPECT_TRUE(toBool(before == after));
  // With the seed of the dilutions the generator gives the same noise again, this time undiluted,
  // as the reference for the sum.
  RNG::setrn(d.ran_seed);
  zN_src(noise, 4);
  expectSame(sum, noise);
}

TEST(GroupBaryon, DilSwapInvUndoesDilSwap)
{
  const int permuted[6] = {123, 321, 132, 213, 231, 312};
  for (int type = 0; type < 6; ++type) {
    // Reads the permuted triple one position at a time. Type 4 turns 1 2 3 into 2 3 1, and the
    // inverse has to bring back 1 2 3; types 4 and 5 are not their own inverses, so DilSwap itself
    // would not do.
    const auto at = [&](int i) { return Group::DilSwap(type, 1, 2, 3, i); };
    EXPECT_EQ(100 * at(0) + 10 * at(1) + at(2), permuted[type]);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Group::DilSwapInv(type, at(0), at(1), at(2), i), i + 1);
  }
}

FATAL_TEST(GroupBaryon, Spin, "spin 5 is out of range in file") { GroupOperators("3 4 1", "3 5 1"); }
FATAL_TEST(GroupBaryon, Code, "displacement code -4 is out of range in file") { GroupOperators("0 -3", "0 -4"); }
FATAL_TEST(GroupBaryon, Ordering, "ordering entry 3 is out of range in file") { GroupOperators("2 0 1", "3 0 1"); }
FATAL_TEST(GroupBaryon, Number, "operator number 2 is out of range in file") { GroupOperators("1 0.5", "2 0.5"); }
// The file now announces 25 + 36 + 12 = 73 solutions but has only 72 names, so the read runs past
// the end.
FATAL_TEST(GroupBaryon, ShortFile, "ReadTextInput") { GroupOperators("24 36", "25 36"); }
FATAL_TEST(GroupBaryon, Swap, "say what? 6 1 2 3 0") { Group::DilSwap(6, 1, 2, 3, 0); }
FATAL_TEST(GroupBaryon, SwapIndex, "Say what? 4 1 2 3 3") { Group::DilSwapInv(4, 1, 2, 3, 3); }
FATAL_TEST(GroupBaryon, Sign, ": illegal isign")
{
  const GroupOperators g;
  const Quark q = zero;
  g.first[0](q, q, q, PlusMinus(0));
}
FATAL_TEST(OperatorRecords, UnequalMesons, "STOCH_MESON: size mismatch in serialization")
{
  MesonOperator_t op;
  op.insertions.resize(1);
  op.insertions[0].elems.resize(1, 2);
  // The two elements get 4 and 5 momenta, while a serialized record needs tables of one size.
  for (const int j : {0, 1}) op.insertions[0].elems[0][j].mom_proj.resize(1, 4 + j);
  op.serialize();
}
FATAL_TEST(GroupBaryon, UnequalTables, ": size mismatch in BaryonOperator_t serialization 101")
{
  GroupOperators g;
  // One table grows from 16 to 17 entries, which makes the total 101 instead of 4 + 6 * 16 = 100.
  g.first_ops[0].op.orderings[0].op[1][2][0].ind[0].resize(1, 17);
  g.first_ops[0].op.serialize();
}
FATAL_TEST(Nucleon, OneComponent, "BarNuclCg5 operator not implemented at this moment")
{
  setLattice(4, 4, 4, 4);
  const Quark q = zero;
  (*nucleon(unitGauge()))(q, q, q, 0, PLUS);
}
FATAL_TEST(Nucleon, Sign, "NUCLEON: illegal isign")
{
  setLattice(4, 4, 4, 4);
  const Quark q = zero;
  (*nucleon(unitGauge()))(q, q, q, PlusMinus(0));
}
FATAL_TEST(Nucleon, AveragedMomenta, "need momenta without an offset and without averages")
{
  setLattice(4, 4, 4, 4);
  (*nucleon(unitGauge())).project({}, {}, PLUS, SftMom(1, true, 3), {});
}
FATAL_TEST(Nucleon, MomentumOffset, "need momenta without an offset and without averages")
{
  setLattice(4, 4, 4, 4);
  const multi1d<int> origin = toArray({}), offset = SftMom(1, false, 3).momentum(0);
  (*nucleon(unitGauge())).project({}, {}, PLUS, SftMom(0, origin, offset, false, 3), {});
}
} // namespace
