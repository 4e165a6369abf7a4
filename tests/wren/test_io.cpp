// Plain files: what stands in them, what comes back on every node, and whole fields in them.
#include "files.h"

#include <fstream>

namespace {
using Files = ScratchTest;

// Takes the bytes as they stand, without any translation of line ends. A file that cannot be
// opened gives an empty string, which then fails the comparison.
std::string content(const std::string& file)
{
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

TEST_F(Files, NumbersAreBigEndianAndComeBack)
{
  BinaryWriter out(path("numbers"));
  // Both kinds of long take four bytes in the file, as an int does, so the values here are chosen
  // to fit into 32 bits.
  out << true << short(-2) << (unsigned short)65534 << -3 << 4000000000u << -5L << 4000000001ul << 1.5f << -2.0;
  write(out, 'x');
  // Strings are stored as text with a line break behind them and no length; the empty one is a
  // lone line break.
  out << "" << std::string("two words") << "abc";
  out.finish("test");
  EXPECT_FALSE(out.is_open());

  using namespace std::string_literals;
  // The `s` suffix keeps the zero bytes, at which a plain C string would end. For example, -5L
  // stands as ff ff ff fb and 1.5f as 3f c0 00 00.
  const std::string bytes = "\1\xff\xfe\xff\xfe\xff\xff\xff\xfd\xee\x6b\x28\0\xff\xff\xff\xfb\xee\x6b\x28\1"s
                            "\x3f\xc0\0\0\xc0\0\0\0\0\0\0\0x\ntwo words\nabc\n"s;
  // Every node opens the file by itself in content(), so none may go on before the writer is done.
  Skua_barrier();
  EXPECT_EQ(content(path("numbers")), bytes);
  EXPECT_EQ(out.getChecksum(), WrenUtil::crc32(0, bytes.data(), bytes.size()));

  BinaryReader in(path("numbers"));
  bool b;
  short s;
  unsigned short us;
  int i;
  unsigned u;
  long l;
  unsigned long ul;
  float f;
  double d;
  char c;
  in >> b >> s >> us >> i >> u >> l >> ul >> f >> d >> c;
  EXPECT_TRUE(b && s == -2 && us == 65534 && i == -3 && u == 4000000000u && l == -5 && ul == 4000000001ul);
  EXPECT_TRUE(f == 1.5f && d == -2 && c == 'x');
  std::string line;
  // The limit counts one place more than the characters it lets through: 1 is enough for an empty
  // line, 10 for the nine letters of "two words". With 3 only "ab" fits, and the reader is marked
  // as failed.
  read(in, line, 1);
  EXPECT_EQ(line, "");
  read(in, line, 10); // just long enough
  EXPECT_EQ(line, "two words");
  EXPECT_FALSE(in.fail());
  read(in, line, 3);
  EXPECT_EQ(line, "ab");
  EXPECT_TRUE(in.fail());
}

TEST_F(Files, ChecksumsChain)
{
  EXPECT_EQ(WrenUtil::crc32(0, "abc", 3), 0x352441C2u);
  // A checksum can be continued from the previous one, so a file can be summed piece by piece. No
  // bytes leave the sum as it was; a null pointer gives the starting value 0, whatever sum was
  // passed in.
  EXPECT_EQ(WrenUtil::crc32(WrenUtil::crc32(0, "a", 1), "bc", 2), 0x352441C2u);
  EXPECT_EQ(WrenUtil::crc32(7, "abc", 0), 7u);
  EXPECT_EQ(WrenUtil::crc32(7, static_cast<const char*>(nullptr), 3), 0u);
}

TEST_F(Files, WhatIsNotReadIsAFailureOnEveryNode)
{
  BinaryWriter out(path("long"));
  // This puts four bytes into the file, too few for the eight of the double read below.
  out << 1L;
  out.finish("test");

  BinaryReader in(path("long"));
  double x = 1;
  in >> x;
  EXPECT_TRUE(in.fail());
  // Closing and opening again must clear the failure, or a reader could not be reused.
  in.close();
  in.open(path("long"));
  EXPECT_FALSE(in.fail());
}

TEST_F(Files, Text)
{
  TextWriter out(path("text"));
  // 0.1 is written in its short form and must still read back as the same double. Reading skips
  // blanks and line breaks alike, so the break before 3.25 needs no care; the read after the last
  // item has to fail.
  out << 12 << " " << 0.1 << "\n" << true << " word -7\n3.25";
  out.finish("test");
  Skua_barrier();
  EXPECT_EQ(content(path("text")), "12 0.1\n1 word -7\n3.25");

  TextReader in(path("text"));
  int i;
  double d;
  bool b;
  std::string word;
  long l;
  Real x;
  in >> i >> d >> b >> word >> l >> x;
  EXPECT_TRUE(i == 12 && d == 0.1 && b && word == "word" && l == -7 && toDouble(x) == 3.25);
  EXPECT_FALSE(in.fail());
  in >> i;
  EXPECT_TRUE(in.fail());
}

// --- Fields ---

using Fields = FieldFiles;

// The number of a site in a file that holds the whole lattice.
double rank(const Coords& x) { return x[0] + 4 * (x[1] + 2 * (x[2] + 6 * x[3])); }

LatticeReal ranks()
{
  LatticeReal f;
  // The local index i differs from node to node, while rank() depends on the global coordinates.
  // On 4 x 2 x 6 x 8 sites the last one, (3, 1, 5, 7), gets 3 + 4 * (1 + 2 * (5 + 6 * 7)) = 383.
  Layout::forEachSite([&](int i, const Coords& x) { *numbersOf(f.elem(i)) = rank(x); });
  return f;
}

TEST_F(Fields, SitesStandInLexicographicOrder)
{
  BinaryWriter out(path("field"));
  write(out, ranks());
  out.finish("test");

  BinaryReader in(path("field"));
  // Reads the field as plain doubles, so the k-th number must be k, however the sites are spread
  // over the nodes.
  for (int k = 0; k < Layout::vol(); ++k) {
    double x;
    in >> x;
    ASSERT_EQ(x, k);
  }
  in.finish("test");
  EXPECT_EQ(in.getChecksum(), out.getChecksum());
}

TEST_F(Fields, OneSiteAlone)
{
  // g starts at zero so that a value put at any other site would show.
  LatticePropagator f, g = zero;
  gaussian(f);
  const multi1d<int> x = toArray({1, 0, 5, 6});
  BinaryWriter out(path("site"));
  write(out, f, x);
  out.finish("test");
  BinaryReader in(path("site"));
  read(in, g, x);
  in.finish("test");
  Layout::forEachSite([&](int i, const Coords& site) {
    const bool there = site == toCoords(x);
    for (int k = 0; k < numbers<PropagatorOf<double>>; ++k)
      ASSERT_EQ(numbersOf(g.elem(i))[k], there ? numbersOf(f.elem(i))[k] : 0);
  });
}

// Boxes of any size and place against their sites one by one. The last one is on its way in 35 pieces.
TEST_F(Fields, PartsAndRepetitionsOfTheLattice)
{
  LatticePropagator f;
  gaussian(f);
  // The first two boxes start at the origin and the third wraps around in x. An extent beyond the
  // lattice repeats sites: 8 in x goes round twice, 80 in t ten times. A propagator has 4 * 4 * 3
  // * 3 * 2 = 288 reals a site.
  for (const SiteOrder& box :
       {SiteOrder{{4, 2, 6, 8}, {}, true}, SiteOrder{{4, 2, 6, 3}, {0, 0, 0, 6}, true},
        SiteOrder{{2, 2, 6, 8}, {3, 0, 0, 0}, true}, SiteOrder{{3, 4, 1, 2}, {2, 1, 5, 7}, false},
        SiteOrder{{8, 2, 6, 8}, {}, true}, SiteOrder{{4, 2, 6, 80}, {1, 0, 0, 5}, false}}) {
    BinaryWriter out(path("box")), sites(path("sites"));
    const char* const data = reinterpret_cast<const char*>(&f.elem(0));
    writeOLattice(out, data, sizeof(double), 288, box);
    for (int parity = 0; parity < 2; ++parity)
      for (int t = 0; t < box.extents[3]; ++t)
        for (int z = 0; z < box.extents[2]; ++z)
          for (int y = 0; y < box.extents[1]; ++y)
            for (int x = 0; x < box.extents[0]; ++x) {
              // With checkerboards the even sites of the box come first and then the odd ones,
              // counted from the box's corner and not from the lattice's origin. Without them the
              // first pass takes every site and the second none.
              if (box.checkerboards ? (x + y + z + t) % 2 != parity : parity == 1) continue;
              const Coords at = {x, y, z, t};
              multi1d<int> site(Nd);
              // Back into the lattice: x = 2 in a box that starts at 2 is (2 + 2) % 4 = 0.
              for (int mu = 0; mu < Nd; ++mu) site[mu] = (at[mu] + box.origin[mu]) % Layout::lattSize()[mu];
              write(sites, f, site);
            }
    out.finish("test");
    sites.finish("test");
    EXPECT_EQ(out.getChecksum(), sites.getChecksum());

    LatticePropagator g = zero;
    BinaryReader in(path("box"));
    readOLattice(in, reinterpret_cast<char*>(&g.elem(0)), sizeof(double), 288, box);
    in.finish("test");
    // For the boxes above, covering x and t implies covering y and z too. Where a box falls short,
    // g keeps zeros and must differ from f.
    const bool whole = box.extents[0] >= 4 && box.extents[3] >= 8;
    EXPECT_EQ(toDouble(norm2(f - g)) == 0, whole);
  }
}

TEST_F(Fields, OneFieldAfterAnother)
{
  multi1d<LatticePropagator> f(3), g(3);
  for (LatticePropagator& q : f) gaussian(q);
  BinaryWriter together(path("together")), each(path("each"));
  // The callback hands over field k at local site i, so three fields need not lie next to each
  // other in memory. The bytes must equal those of three separate writes.
  writeSites(together, {.fields = 3}, sizeof(double), 288,
             [&](int k, int i, char* data) { std::memcpy(data, &f[k].elem(i), sizeof f[k].elem(i)); });
  for (const LatticePropagator& q : f) write(each, q);
  together.finish("test");
  each.finish("test");
  EXPECT_EQ(together.getChecksum(), each.getChecksum());

  BinaryReader in(path("each"));
  readSites(in, {.fields = 3}, sizeof(double), 288,
            [&](int k, int i, const char* data) { std::memcpy(&g[k].elem(i), data, sizeof g[k].elem(i)); });
  in.finish("test");
  for (int k = 0; k < 3; ++k) EXPECT_EQ(toDouble(norm2(g[k] - f[k])), 0);
}

TEST_F(Fields, ConstantsReachEveryNode)
{
  // `found` and `w` are compared on each node, so the values read must have been passed on to all
  // of them.
  Seed seed, found;
  RNG::savern(seed);
  const Complex z = cmplx(Real(1.5), Real(-2));
  BinaryWriter out(path("constants"));
  write(out, seed);
  write(out, z);
  out.finish("test");
  Complex w;
  BinaryReader in(path("constants"));
  read(in, found);
  read(in, w);
  in.finish("test");
  EXPECT_EQ(found.elem().elem().value(), seed.elem().elem().value());
  EXPECT_EQ(toDouble(localNorm2(z - w)), 0);
}

// --- What ends the run ---

FATAL_TEST(Files, MissingBinaryFile, "BinaryReader: error opening file /nowhere/file")
{
  BinaryReader in("/nowhere/file");
}
FATAL_TEST(Files, MissingTextFile, "failed to open file /nowhere/file") { TextReader in("/nowhere/file"); }
FATAL_TEST(Files, FullDisk, "test: error writing file /dev/full")
{
  BinaryWriter out("/dev/full");
  out << 1;
  // The device refuses data only when the buffer is written out, so the error appears here, with
  // the name given to finish().
  out.finish("test");
}
// Nobody calls finish() here; the writer has to report the failure itself, at the latest when the
// temporary goes away.
FATAL_TEST(Files, FullDiskUnasked, "Error writing file = /dev/full") { TextWriter("/dev/full").write(1); }
FATAL_TEST(Files, LongerThanItsFourBytes, "Error writing file = /dev/null")
{
  BinaryWriter out("/dev/null");
  out << (1L << 40);
  // 2^40 does not fit into four bytes. The explicit close is reached only if `<<` has marked the
  // writer as failed.
  if (out.fail()) out.close();
}
FATAL_TEST(Files, EndOfFile, "test: error reading file /dev/null")
{
  BinaryReader in("/dev/null");
  int x;
  in >> x;
  // Reading past the end merely sets the failure; it is finish() that ends the run.
  in.finish("test");
}
FATAL_TEST(Files, ItemsOfThreeBytes, "byte_swap: unsupported word size = 3")
{
  char bytes[3] = {};
  WrenUtil::byte_swap(bytes, 3, 1);
}
} // namespace
