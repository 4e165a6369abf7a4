/*
 * Checks that lattice fields and constants keep their numbers and their places when written as
 * XML. The fixture sets up one lattice for the whole suite, which has to exist before a field is
 * created. Fields are filled so that a value tells its site and its place in the site, and single
 * numbers are then looked up by XPath. Constants are written under one root and read back into
 * fresh variables, and incomplete ones have to be refused.
 */
#include "wren_xmlio_fields.h"
#include "xml/thrown.h"

#include <gtest/gtest.h>

#include <sstream>

using namespace Wren;

namespace {

// Every number of the field is set by its site's place in the lattice and its own place in the site.
template <class T> OLattice<T> numbered()
{
  OLattice<T> field;
  const multi1d<int>& L = Layout::lattSize();
  Layout::forEachSite([&](int i, const Coords& x) {
    const int site = x[0] + L[0] * (x[1] + L[1] * (x[2] + L[2] * x[3]));
    // With extents 4 and 6 in the first two directions, the site (1, 2, 0, 0) is 1 + 4 * 2 = 9,
    // and its numbers are 9000, 9001 and so on. Sites cannot overlap as long as each has fewer
    // than 1000 numbers; a propagator has 4 * 4 * 3 * 3 * 2 = 288.
    for (int k = 0; k < numbers<T>; ++k) numbersOf(field.elem(i))[k] = 1000 * site + k;
  });
  return field;
}

class XMLFields : public testing::Test
{
protected:
  static void SetUpTestSuite()
  {
    multi1d<int> extents(Nd);
    extents = 4;
    // One extent differs from the others, so mixing up two directions would show.
    extents[1] = 6;
    Layout::setLattSize(extents);
    Layout::create();
  }
};

// Paths to one number of a site and its place among the site's numbers.
template <class T> void expectField(const std::vector<std::pair<std::string, int>>& paths)
{
  const OLattice<T> field = numbered<T>();
  XMLBufferWriter buffer;
  push(buffer, "field");
  buffer << field;
  pop(buffer);
  XMLReader xml(buffer), sites(xml, "/field/OLattice");
  EXPECT_EQ(sites.count("elem"), Layout::vol());
  // Together with the paths below, the total shows that no number is missing or written twice.
  EXPECT_EQ(sites.count("//re") + sites.count("//im"), Layout::vol() * numbers<T>);
  // Sites 1, 4 and 24 are one step from the origin in the first, second and third direction: 4 is
  // the first extent and 24 = 4 * 6.
  for (const int site : {0, 1, 4, 24, Layout::vol() - 1})
    for (const auto& [path, k] : paths) {
      double value = 0;
      read(sites, "elem[@site=" + std::to_string(site) + "]/" + path, value);
      EXPECT_EQ(value, 1000 * site + k) << path << " at " << site;
    }
}

TEST_F(XMLFields, HoldEveryNumberOfEverySite)
{
  // Rows run slowest, and each entry has its real part before its imaginary one: row 1, column 2
  // is entry 1 * 3 + 2 = 5, its imaginary part number 11. XPath counts from 1, so elem[9] is entry
  // 8 and its real part number 16.
  expectField<ColorMatrixOf<double>>({{"Matrix/elem[@row=1][@col=2]/im", 2 * 5 + 1}, {"Matrix/elem[9]/re", 16}});
  expectField<SpinVectorOf<double>>({{"Vector/elem[@row=3]/Vector/elem[@row=1]/re", 2 * (3 * 3 + 1)}});
  // The outer matrix runs slowest: its entry 4 * 2 + 1 = 9 comes after 9 * 9 inner entries, the
  // inner one is 2, and the imaginary part of entry 83 is number 167.
  expectField<PropagatorOf<double>>(
      {{"Matrix/elem[@row=2][@col=1]/Matrix/elem[@row=0][@col=2]/im", 2 * (9 * (4 * 2 + 1) + 2) + 1}});
  expectField<StaggeredPropagatorOf<double>>({{"Matrix/elem[@row=0][@col=0]/Matrix/elem[@row=2][@col=0]/re", 12}});
}

TEST_F(XMLFields, ConstantsComeBack)
{
  const Seed seed(PScalar<PSeed<RScalar<int>>>(PSeed<RScalar<int>>(0x5678'9abc'def1)));
  multi1d<Real> reals(2);
  reals[0] = 0.1;
  reals[1] = -3.0;
  multi1d<Boolean> truths(2);
  truths[0] = true;
  truths[1] = false;
  multi1d<Complex> points(2);
  for (int i = 0; i < 2; ++i) points[i] = Complex(scalar(scalar(RComplex<double>(i + 0.5, -i))));

  XMLBufferWriter buffer;
  push(buffer, "a");
  write(buffer, "reals", reals);
  write(buffer, "truths", truths);
  write(buffer, "points", points);
  write(buffer, "real", reals[0] + reals[1]);
  write(buffer, "integer", Integer(7));
  write(buffer, "boolean", truths[0]);
  write(buffer, "complex", points[1]);
  write(buffer, "RNG", seed);
  pop(buffer);
  XMLReader xml(buffer), a(xml, "/a");

  std::string text;
  read(a, "reals", text);
  // Numbers and truths are written as one list in a single element, complex numbers as an elem
  // each. Truths appear as 1 and 0 here, not as words.
  EXPECT_EQ(text, "0.1 -3");
  read(a, "truths", text);
  EXPECT_EQ(text, "1 0");
  EXPECT_EQ(a.count("RNG/Seed/elem"), 4);

  multi1d<Real> reals2;
  multi1d<Boolean> truths2;
  multi1d<Complex> points2;
  Real real;
  Integer integer;
  Boolean boolean;
  Complex complex;
  Seed seed2;
  read(a, "reals", reals2);
  read(a, "truths", truths2);
  read(a, "points", points2);
  read(a, "real", real);
  read(a, "integer", integer);
  read(a, "boolean", boolean);
  read(a, "complex", complex);
  read(a, "RNG", seed2);
  EXPECT_EQ(toDouble(reals2[1]), -3);
  EXPECT_EQ(toDouble(real), -2.9);
  EXPECT_EQ(toInt(integer), 7);
  EXPECT_TRUE(toBool(boolean) && toBool(truths2[0]) && !toBool(truths2[1]));
  for (const Complex& z : {points2[1], complex}) {
    EXPECT_EQ(z.elem().elem().elem().real(), 1.5);
    EXPECT_EQ(z.elem().elem().elem().imag(), -1);
  }
  EXPECT_EQ(seed2.elem().elem().value(), seed.elem().elem().value());
}

TEST_F(XMLFields, IncompleteConstantsAreRefused)
{
  std::istringstream text("<a><z><elem><re>1</re><im>2</im></elem><elem><re>1</re></elem></z>"
                          "<s><Seed><elem>11</elem></Seed></s></a>");
  XMLReader xml(text);
  multi1d<Complex> points;
  Seed seed;
  // The second point lacks its im, and the message carries both the place in the array and the
  // part that was not found.
  EXPECT_EQ(thrown([&] { read(xml, "/a/z", points); }),
            "Failed to match element 1 of array with query elem[2]\nQuery returned error: XPath Query: elem[2] "
            "Error:Failed to match imaginary part of RComplex Object with self constructed path: elem[2]/im");
  EXPECT_EQ(thrown([&] { read(xml, "/a/s", seed); }), "A Seed has four limbs, /a/s/Seed has 1\n");
}

} // namespace
