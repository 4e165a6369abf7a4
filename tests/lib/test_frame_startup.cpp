// The files and the gauge fields that runs start from.
#include "test_frame.h"

#include "init/gauge_startup.h"
#include "init/kestrel_init.h"
#include "meas/glue/mesplq.h"

#include <algorithm>
#include <complex>
#include <numbers>

namespace {
GaugeField start(CfgType type, const std::string& record)
{
  RNG::setrn(11);
  XMLReader file_xml, xml;
  GaugeField u;
  gaugeStartup(file_xml, xml, u, Cfg_t{type, "no such file"});
  EXPECT_EQ(xml.count("/" + record), 1);
  int id;
  read(file_xml, "/gauge/id", id);
  EXPECT_EQ(id, 0);
  EXPECT_EQ(u.size(), Nd);
  return u;
}

// U^dagger U = 1 and det U = 1 on every site: the determinant is the third column's product with the other two's cross
// product, which in SU(3) is the complex conjugate of that column.
double distanceFromSU3(const LatticeColorMatrix& u)
{
  double largest = 0;
  for (int i = 0; i < Layout::sitesOnNode(); ++i) {
    const auto& U = u.elem(i).elem();
    const auto entry = [&](int row, int column) {
      return std::complex<double>(U.elem(row, column).real(), U.elem(row, column).imag());
    };
    std::complex<double> det = 0;
    for (int a = 0; a < 3; ++a) {
      const int b = (a + 1) % 3, c = (a + 2) % 3;
      det += entry(a, 2) * (entry(b, 0) * entry(c, 1) - entry(c, 0) * entry(b, 1));
      for (int k = 0; k < 3; ++k) {
        std::complex<double> product = -double(a == k);
        for (int row = 0; row < 3; ++row) product += std::conj(entry(row, a)) * entry(row, k);
        largest = std::max(largest, std::abs(product));
      }
    }
    largest = std::max(largest, std::abs(det - 1.0));
  }
  return largest;
}

TEST(Start, UnitField)
{
  makeLattice(4, 4, 6, 8);
  const auto u = start(CFG_TYPE_UNIT, "unit");
  LatticeColorMatrix one;
  one = 1.0;
  for (const auto& link : u) EXPECT_EQ(toDouble(norm2(link - one)), 0);
}

TEST(Start, RandomFieldsAreInSU3AndFollowTheSeed)
{
  makeLattice(4, 4, 6, 8);
  const auto weak = start(CFG_TYPE_WEAK_FIELD, "weak_field"), again = start(CFG_TYPE_WEAK_FIELD, "weak_field"),
             hot = start(CFG_TYPE_DISORDERED, "disordered");
  for (int mu = 0; mu < Nd; ++mu) {
    EXPECT_LT(distanceFromSU3(weak[mu]), 1e-14);
    EXPECT_LT(distanceFromSU3(hot[mu]), 1e-14);
    EXPECT_EQ(toDouble(norm2(weak[mu] - again[mu])), 0);
    EXPECT_GT(toDouble(norm2(weak[mu] - hot[mu])), 1);
  }
}

// The phases of the links in space go linearly from one end to the other, so that all plaquettes in a plane with time
// are alike, but for those that close the lattice.
TEST(Start, ClassicalField)
{
  const int L = 4, T = 8;
  makeLattice(L, L, L, T);
  Real w_plaq, s_plaq, t_plaq, link;
  MesPlq(start(CFG_TYPE_CLASSICAL_SF, "SF_classical"), w_plaq, s_plaq, t_plaq, link);

  using std::numbers::pi;
  double expected = 0;
  for (const double phase : {-5 * pi / 6 + pi / 6, pi / 3, pi / 2 - pi / 6})
    expected += ((T - 1) * std::cos(phase / (T - 1) / L) + std::cos(phase / L)) / (3 * T);
  EXPECT_NEAR(toDouble(s_plaq), 1, 1e-14);
  EXPECT_NEAR(toDouble(t_plaq), expected, 1e-14);
}

TEST(Start, RelativeNamesFollowTheDirectoryAndTheLogIsOneFile)
{
  const std::string log = "log." + std::to_string(Layout::numNodes()) + ".xml";
  setXMLInputFileName("in.xml"), setXMLOutputFileName("../out.xml"), setXMLLogFileName(log);
  setCWD("/scratch");
  EXPECT_EQ(getXMLInputFileName(), "/scratch/in.xml");
  EXPECT_EQ(getXMLOutputFileName(), "../out.xml");
  EXPECT_EQ(getXMLLogFileName(), "/scratch/" + log);

  setCWD(".");
  push(getXMLLogInstance(), "log");
  write(getXMLLogInstance(), "n", 3);
  pop(getXMLLogInstance());
  getXMLLogInstance().close();
  EXPECT_EQ(valueAt<int>(XMLReader(log), "/log/n"), 3);
}

FATAL_TEST(Start, WithoutReader, "gaugeStartup: Configuration type is unsupported.")
{
  makeLattice(4, 4, 4, 8);
  start(CfgType(15), "");
}
} // namespace
