// Configurations in the Smew format: headers, and arguments that are refused before a file is touched.
#include "test_frame.h"

#include "ibis/scratch.h"
#include "io/gauge_io.h"
#include "io/kyugauge_io.h"
#include "io/milc_io.h"
#include "io/readsmew.h"
#include "io/writesmew.h"

#include <fstream>

namespace {
// Writes configurations and headers in several formats and reads them back, then checks that bad
// arguments, bad headers and full disks end the program with the right message. The fixture makes
// a lattice with four different extents, so that swapped directions show up in the headers. The
// fatal cases make their own lattice before they draw links.
struct GaugeFormats : ScratchTest
{
  GaugeFormats() { makeLattice(4, 2, 6, 8); }
};

multi1d<LatticeColorMatrix> randomLinks()
{
  multi1d<LatticeColorMatrix> u(Nd);
  // Plain Gaussian matrices, not in SU(3), so a reader that rebuilt part of a link from unitarity
  // would not give them back.
  for (LatticeColorMatrix& link : u) gaussian(link);
  return u;
}

// Everything that a file carries, as a document.
std::string text(const SmewGauge_t& header)
{
  XMLBufferWriter xml;
  write(xml, "smew", header);
  return xml.printCurrentContext();
}

TEST_F(GaugeFormats, SmewHeaderFromXMLIntoAFileAndBack)
{
  SmewGauge_t given, found;
  // These characters have to be escaped in XML and come back unchanged.
  given.banner = "<quenched> & tested";
  // The longest date that is accepted: the stored size is one more than the text, and LongDate
  // below shows 99 characters refused as size 100.
  given.date = std::string(98, 'd');
  int i = 0;
  // Gives each field its own number, 1.5, 2.5 and so on, cut to whole numbers for integer fields,
  // so that fields exchanged in the file would be noticed.
  forEachSmewParameter(
      given, [&](auto&... fields) { ((fields = static_cast<std::decay_t<decltype(fields)>>(++i + 0.5)), ...); });
  // Set after the numbering, which would otherwise overwrite them.
  given.Nd = 4;
  given.Nc = 3;
  XMLBufferWriter xml;
  write(xml, "smew", given);

  multi1d<LatticeColorMatrix> v;
  writeSmew(xml, randomLinks(), path("u"));
  readSmew(found, v, path("u"));
  EXPECT_EQ(text(found), text(given));
}

// A file is the lattice's, whatever the header says.
TEST_F(GaugeFormats, SmewFilesSayWhatTheyHold)
{
  SmewGauge_t header, found;
  header.nrow = 77;
  // Neither this version nor the 77 may reach the file: it is read back as version 7 with the
  // lattice's extents.
  header.cfg_version = 2;
  const auto u = randomLinks();
  multi1d<LatticeColorMatrix> v;
  writeSmew(header, u, path("u"));
  readSmew(found, v, path("u"));
  EXPECT_EQ(found.cfg_version, 7);
  EXPECT_EQ(toCoords(found.nrow), (Coords{4, 2, 6, 8}));
  // The file holds single precision, so u is rounded the same way before an exact comparison.
  for (int mu = 0; mu < Nd; ++mu) EXPECT_EQ(toDouble(norm2(v[mu] - LatticeColorMatrix(LatticeColorMatrixF(u[mu])))), 0);

  writeSmewReplica(header, u, 3, 1, path("once"));
  writeSmewReplica(header, u, 3, 2, path("twice"));
  // The caller's header comes out with the lattice's own extent, neither the 77 it had nor the 16
  // of the doubled file.
  EXPECT_EQ(header.nrow[3], 8);
  // Takes the first 1000 bytes only. One copy must match the plain file there, and two copies must
  // differ.
  const auto checksum = [&](const char* name) {
    BinaryReader in(path(name));
    std::vector<char> bytes(1000);
    in.readArray(bytes.data(), 1, bytes.size());
    return in.getChecksum();
  };
  EXPECT_EQ(checksum("once"), checksum("u"));
  EXPECT_NE(checksum("twice"), checksum("u"));
}

TEST_F(GaugeFormats, MILCHeaderAsXML)
{
  MILCGauge_t given, found;
  given.date = "<today> & no later";
  // In XML the header's own extents are kept, unlike in a Smew file; the other three are the
  // lattice's by default.
  given.nrow[2] = 77;
  XMLBufferWriter xml;
  write(xml, "MILC", given);
  XMLReader document(xml);
  read(document, "/MILC", found);
  EXPECT_EQ(found.date, given.date);
  EXPECT_EQ(toCoords(found.nrow), (Coords{4, 2, 77, 8}));
}

FATAL_TEST(GaugeFormats, SlabAlongNoDirection, "writeSmewTrunc: invalid direction for truncation, j_decay=4")
{
  makeLattice(4, 4, 4, 4);
  writeSmewTrunc({}, randomLinks(), 4, 0, 1, "/tmp/never");
}
FATAL_TEST(GaugeFormats, ReplicaAlongNoDirection, "writeSmewReplica: invalid direction for replication, j_decay=-1")
{
  makeLattice(4, 4, 4, 4);
  SmewGauge_t header;
  writeSmewReplica(header, randomLinks(), -1, 2, "/tmp/never");
}
FATAL_TEST(GaugeFormats, BannerThatNoReaderTakes, "Apparently wrong configuration file, banner_size=65537")
{
  makeLattice(4, 4, 4, 4);
  SmewGauge_t header;
  // 65536 characters, which the message counts as 65537.
  header.banner = std::string(1 << 16, 'b');
  writeSmew(header, randomLinks(), "/tmp/never");
}
FATAL_TEST(GaugeFormats, OddSlab, "writeSmewTrunc: odd extent along direction 0, t_start=1 t_end=3")
{
  makeLattice(4, 4, 4, 4);
  // Both ends belong to the slab: slices 1, 2 and 3 make an odd extent.
  writeSmewTrunc({}, randomLinks(), 0, 1, 3, "/tmp/never");
}
FATAL_TEST(GaugeFormats, OneSlice, "writeSmewTrunc: invalid t_start=2 t_end=2")
{
  makeLattice(4, 4, 4, 4);
  writeSmewTrunc({}, randomLinks(), 3, 2, 2, "/tmp/never");
}
FATAL_TEST(GaugeFormats, LongDate, "Apparently wrong configuration file, date_size=100")
{
  makeLattice(4, 4, 4, 4);
  SmewGauge_t header;
  header.date = std::string(99, 'd');
  writeSmew(header, randomLinks(), "/tmp/never");
}
FATAL_TEST(GaugeFormats, SmewVersion, "readSmew: SMEW configuration file version is invalid: version8")
{
  makeLattice(4, 4, 4, 4);
  const std::string file = fatalCaseFile("smew");
  BinaryWriter out(file);
  // The start of a file, written by hand; the reader reports the last number, 8, as the version.
  out << 1 << 1 << 0 << 0 << 0 << 8;
  out.finish("test");
  SmewGauge_t header;
  multi1d<LatticeColorMatrix> u;
  readSmew(header, u, file);
}
FATAL_TEST(GaugeFormats, SmewBanner, "readSmew: apparently wrong SMEW configuration file, banner_size=2000000000")
{
  makeLattice(4, 4, 4, 4);
  const std::string file = fatalCaseFile("smew");
  BinaryWriter out(file);
  // The reader takes the second number for the banner's size and must refuse it before it reads a
  // banner.
  out << 1 << 2000000000 << 0;
  out.finish("test");
  SmewGauge_t header;
  multi1d<LatticeColorMatrix> u;
  readSmew(header, u, file);
}
FATAL_TEST(GaugeFormats, FullDiskKentucky, "writeKYU: error writing file /dev/full")
{
  makeLattice(4, 4, 4, 4);
  // On Linux this device can be opened but every write fails for lack of space, so the error comes
  // from writing and not from opening.
  writeKYU(randomLinks(), "/dev/full");
}
FATAL_TEST(GaugeFormats, FullDiskSmew, "writeSmew: error writing file /dev/full")
{
  makeLattice(4, 4, 4, 4);
  writeSmew({}, randomLinks(), "/dev/full");
}
} // namespace
