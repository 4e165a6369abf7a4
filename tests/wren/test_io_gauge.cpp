// Configurations in the archive format: their headers, and what is checked.
#include "files.h"

#include <limits>

namespace {
using Archive = FieldFiles;

// The header that these lines and four extents make.
ArchivGauge_t headerOf(const std::string& file, const std::string& lines)
{
  TextWriter text(file);
  // The last extent has no blanks around its `=`, so both spellings are read. The extra lines come
  // after the four extents and can therefore repeat or contradict them.
  text << "BEGIN_HEADER\nDIMENSION_1 = 4\nDIMENSION_2 = 2\nDIMENSION_3 = 6\nDIMENSION_4=8\n"
       << lines << "END_HEADER\nbody\n";
  text.finish("test");
  ArchivGauge_t header;
  BinaryReader in(file);
  readArchivHeader(in, header);
  std::string next;
  // Reading on from the same reader shows that it stopped right behind END_HEADER, where the data
  // would begin.
  read(in, next, 9);
  EXPECT_EQ(next, "body");
  return header;
}

TEST_F(Archive, HeaderLines)
{
  const ArchivGauge_t plain = headerOf(path("a"), "");
  // These are the values that hold when a header does not mention them.
  EXPECT_TRUE(plain.mat_size == 18 && plain.float_size == 4 && plain.checksum == 0 && plain.boundary[3] == 1);

  const ArchivGauge_t h =
      headerOf(path("b"), "DATATYPE = 4D_SU3_GAUGE\nFLOATING_POINT = IEEE64BIG\nCHECKSUM = 0xfedcba98\nPLAQUETTE=0.25\n"
                          "LINK_TRACE = -1e-3\nBOUNDARY_4 = -1\nBOUNDARY_3 = ANTIPERIODIC\nENSEMBLE_LABEL =  a = b  \n"
                          "CREATOR_MACHINE = abacus\nSEQUENCE_NUMBER = 12\nANY = thing\nCREATOR =\n");
  // This datatype means 12 reals a matrix instead of 18, and IEEE64BIG means 8 bytes a real. The
  // checksum is read as hexadecimal and uses all 32 bits.
  EXPECT_TRUE(h.mat_size == 12 && h.float_size == 8 && h.checksum == 0xfedcba98 && h.sequence_number == 12);
  EXPECT_TRUE(toDouble(h.w_plaq) == 0.25 && toDouble(h.link) == -1e-3);
  // Directions count from 1 in the file and from 0 in the array, so BOUNDARY_4 ends up in
  // boundary[3].
  EXPECT_TRUE(h.boundary[3] == -1 && h.boundary[2] == 1);
  // A line is split at its first `=`. Blanks before the value are dropped, those after it stay.
  EXPECT_EQ(h.ensemble_label, "a = b  ");
  EXPECT_EQ(h.creator_hardware, "abacus");
  EXPECT_EQ(h.creator, "");
}

TEST_F(Archive, HeaderFromXMLIntoAFileAndBack)
{
  ArchivGauge_t given;
  // The label holds characters that XML must escape, and one of two bytes in UTF-8, so it checks
  // the way through both formats.
  given.ensemble_label = "beta < 6 & \"more\" \xc3\xa9";
  given.boundary[3] = -1;
  given.mat_size = 18;
  given.sequence_number = 41;
  XMLBufferWriter xml;
  write(xml, "NERSC", given);

  const multi1d<LatticeColorMatrix> u = randomLinks();
  multi1d<LatticeColorMatrix> v(Nd);
  writeArchiv(xml, u, path("u"));
  XMLReader document;
  readArchiv(document, v, path("u"));
  ArchivGauge_t found;
  read(document, "/NERSC", found);
  EXPECT_EQ(found.ensemble_label, given.ensemble_label);
  EXPECT_EQ(found.sequence_number, 41);
  // The checksum was not given; writing computes it from the links, here over 18 reals a matrix.
  EXPECT_EQ(found.checksum, computeChecksum(u, 18));
  // The file holds single precision, so v must equal u after one rounding to float and back,
  // exactly.
  for (int mu = 0; mu < Nd; ++mu) EXPECT_EQ(toDouble(norm2(v[mu] - LatticeColorMatrix(LatticeColorMatrixF(u[mu])))), 0);
}

TEST_F(Archive, TextsThatXMLCannotHold)
{
  EXPECT_EQ(textInXML("a&b<c>]]>"), "a&amp;b&lt;c&gt;]]&gt;");
  // A control character that XML forbids becomes `?`; tab, line break and 0x7f are allowed and
  // stay.
  EXPECT_EQ(textInXML("\1tab\tline\n\x7f"), "?tab\tline\n\x7f");
  EXPECT_EQ(textInXML("\xc3\xa9 \xe2\x82\xac \xf0\x9f\x99\x82"), "\xc3\xa9 \xe2\x82\xac \xf0\x9f\x99\x82");
  // A byte that begins or continues no valid UTF-8 sequence gives one `?` of its own, so text
  // after it is kept: the `t` survives.
  EXPECT_EQ(textInXML("\xe9t\xe9"), "?t?");                                 // Latin-1
  EXPECT_EQ(textInXML("\xc0\x80 \xe0\x80\x80 \xed\xa0\x80"), "?? ??? ???"); // too long, and half a surrogate pair
  // The first two of the three bytes of a euro sign: the sequence is cut off, so both are
  // replaced.
  EXPECT_EQ(textInXML("\xe2\x82"), "??");
}

// --- What ends the run ---

void readHeader(const std::string& lines)
{
  makeLattice({4, 2, 6, 8});
  headerOf(fatalCaseFile("header"), lines);
}

FATAL_TEST(Archive, FloatingPoint, "readArchivHeader: unknown floating point type = XXIEEE64XX")
{
  readHeader("FLOATING_POINT = IEEE64\n");
}
FATAL_TEST(Archive, Datatype, "readArchivHeader: unknown gauge type = XX4D_SU3_GAUGE XX")
{
  // The blank at the end stays part of the value, and so the type is not recognised. The XX in the
  // message make it visible.
  readHeader("DATATYPE = 4D_SU3_GAUGE \n");
}
FATAL_TEST(Archive, Dimension, "readArchivHeader: dimension number out of bounds") { readHeader("DIMENSION_5 = 4\n"); }
FATAL_TEST(Archive, RepeatedDimension, "readArchivHeader: did not find all the lattice sizes")
{
  // headerOf has already written DIMENSION_1, so this line gives that extent a second time.
  readHeader("DIMENSION_1 = 4\n");
}
FATAL_TEST(Archive, LongLine, "readArchivHeader: incorrectly parsed header line=XXXX")
{
  // The line is 10 + 120 = 130 characters long; the message shows nothing between its marks.
  readHeader("CREATOR = " + std::string(120, 'x') + "\n");
}

// A damaged field would agree with its own checksum.
FATAL_TEST(Archive, NotANumber, "readArchiv: plaquette out of bounds")
{
  makeLattice({4, 4, 4, 4});
  multi1d<LatticeColorMatrix> u = randomLinks();
  // Comparisons with a NaN are false, so the bounds on the plaquette must be tested in a way that
  // a NaN does not pass. One number on one node is enough, because it spreads through the sum over
  // the lattice.
  if (Layout::primaryNode()) *numbersOf(u[0].elem(0)) = std::numeric_limits<double>::quiet_NaN();
  const std::string file = fatalCaseFile("nan");
  writeArchiv(u, file);
  readArchiv(u, file);
}
FATAL_TEST(Archive, Boundary, "writeArchiv: unknown boundary type")
{
  makeLattice({4, 4, 4, 4});
  ArchivGauge_t header;
  // Only 1 and -1 have appeared as boundaries so far; 0 stands for neither.
  header.boundary[1] = 0;
  writeArchiv(header, randomLinks(), "/tmp/never");
}
FATAL_TEST(Archive, LineBreakInHeader, "writeArchiv: not a header line: CREATOR = a")
{
  makeLattice({4, 4, 4, 4});
  ArchivGauge_t header;
  // Written as it is, the line break would let the second half end the header early.
  header.creator = "a\nEND_HEADER";
  writeArchiv(header, randomLinks(), "/tmp/never");
}
FATAL_TEST(Archive, HalfPrecision, "readArchiv: unexpected size of matrices or of reals")
{
  BinaryReader in("/dev/null");
  multi1d<LatticeColorMatrix> u;
  std::uint32_t checksum;
  readArchiv(in, u, checksum, 12, 2);
}
FATAL_TEST(Archive, FullDisk, "writeArchiv: error writing")
{
  makeLattice({4, 4, 4, 4});
  writeArchiv(randomLinks(), "/dev/full");
}
} // namespace
