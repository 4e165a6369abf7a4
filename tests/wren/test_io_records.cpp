// Objects in lattice record files.
#include "files.h"

#include <sys/resource.h>

#include <csignal>

namespace {
using Records = FieldFiles;

XMLBufferWriter document(const char* name, int value)
{
  XMLBufferWriter xml;
  write(xml, name, value);
  return xml;
}

int valueIn(XMLReader& xml, const std::string& path)
{
  int value;
  read(xml, path, value);
  return value;
}

// Writes `object` and reads it as a To.
template <class To, class From> To copyThrough(const std::string& file, const From& object, To copy = To())
{
  WrenFileWriter out(document("file", 5), file, WRENIO_SINGLEFILE, WRENIO_PARALLEL);
  // The document and the object go into one record, so that reading must bring back the two
  // together.
  write(out, document("record", 6), object);
  EXPECT_FALSE(out.bad());
  // The file must be closed before it is opened for reading. A closed writer also counts as bad,
  // so bad() must be asked before this.
  out.close();
  EXPECT_TRUE(out.bad() && !out.is_open());

  XMLReader file_xml, record_xml;
  // Written in parallel and read serially: the way of access must not show in the file.
  WrenFileReader in(file_xml, file, WRENIO_SERIAL);
  EXPECT_TRUE(in.is_open() && !in.bad());
  // `copy` comes in with its final size, which for arrays tells how many elements are expected.
  read(in, record_xml, copy);
  EXPECT_EQ(valueIn(file_xml, "/file"), 5);
  EXPECT_EQ(valueIn(record_xml, "/record"), 6);
  return copy;
}

TEST_F(Records, FieldsOfBothPrecisions)
{
  LatticePropagator q;
  LatticeFermion psi;
  gaussian(q);
  gaussian(psi);
  const LatticePropagatorF single = q;
  const LatticeFermionF singlePsi = psi;
  // Back in double precision, this is q after one rounding, which is what a record must give if
  // either the file or the target is single.
  const LatticePropagator rounded = single;
  const LatticeFermion roundedPsi = singlePsi;
  // Double into double must come back exactly. The next two lines round once each, on the way into
  // the file and on the way out of it, and must agree with `rounded`.
  EXPECT_EQ(toDouble(norm2(copyThrough<LatticePropagator>(path("a"), q) - q)), 0);
  EXPECT_EQ(toDouble(norm2(copyThrough<LatticePropagator>(path("a"), single) - rounded)), 0);
  EXPECT_EQ(toDouble(norm2(LatticePropagator(copyThrough<LatticePropagatorF>(path("a"), q)) - rounded)), 0);
  EXPECT_EQ(toDouble(norm2(copyThrough<LatticeFermion>(path("a"), singlePsi) - roundedPsi)), 0);
}

TEST_F(Records, ArraysOfFieldsAndOfConstants)
{
  // `none` supplies just the number of fields; its contents are to be overwritten.
  const multi1d<LatticeColorMatrix> u = randomLinks(), none(Nd);
  EXPECT_EQ(distance(copyThrough(path("u"), u, none), u), 0);

  multi1d<Real> x(7);
  multi1d<Complex> z(3);
  for (int i = 0; i < x.size(); ++i) x[i] = 0.1 * i;
  // i + 3 is at most 5 here, so it stays within the seven reals.
  for (int i = 0; i < z.size(); ++i) z[i] = cmplx(x[i], x[i + 3]);
  const auto y = copyThrough(path("x"), x, multi1d<Real>(7));
  const auto w = copyThrough(path("z"), z, multi1d<Complex>(3));
  for (int i = 0; i < x.size(); ++i) EXPECT_EQ(toDouble(y[i]), toDouble(x[i]));
  for (int i = 0; i < z.size(); ++i) EXPECT_EQ(toDouble(localNorm2(w[i] - z[i])), 0);
  EXPECT_EQ(toDouble(copyThrough<Real>(path("x"), x[3]) - x[3]), 0);
}

TEST_F(Records, IntegersAndWholePropagatorsAsConstants)
{
  // Tells sites apart by t and x, with negative values at t = 0: (3, 0, 0, 7) has 7000 - 3 = 6997,
  // (3, 0, 0, 0) has -3. The sum below counts the sites that agree, which must be the whole
  // volume.
  const LatticeInteger t = 1000 * Layout::latticeCoordinate(3) - Layout::latticeCoordinate(0);
  EXPECT_EQ(toInt(sum(where(copyThrough<LatticeInteger>(path("t"), t) == t, 1, 0))), Layout::vol());

  LatticePropagator q;
  gaussian(q);
  // Summing over the two checkerboards gives two propagators that belong to no site, so they are
  // stored as constants.
  const multi1d<Propagator> sums = sumMulti(q, rb), found = copyThrough(path("q"), sums, multi1d<Propagator>(2));
  for (int cb = 0; cb < 2; ++cb) EXPECT_EQ(toDouble(localNorm2(found[cb] - sums[cb])), 0);
}

// Other programs put any text beside their configurations.
TEST_F(Records, OnlyGaugeFieldsDoWithoutTheirDocument)
{
  const multi1d<LatticeColorMatrix> u = randomLinks();
  XMLBufferWriter broken;
  // The tag is left open, so this text cannot be parsed as a document.
  broken.writeXML("<never closed");
  WrenFileWriter out(document("file", 1), path("u"), WRENIO_SINGLEFILE, WRENIO_SERIAL, "lfn://test");
  write(out, broken, u);
  write(out, broken, u[0]);
  close(out);

  XMLReader file_xml, record_xml;
  multi1d<LatticeColorMatrix> v(Nd);
  WrenFileReader in(file_xml, path("u"), WRENIO_SERIAL);
  read(in, record_xml, v);
  EXPECT_EQ(distance(u, v), 0);
  // The array of links is read in spite of the broken text, and the document stays closed to show
  // that there was none. For the single field in the next record the same text is an error, thrown
  // as a string.
  EXPECT_FALSE(record_xml.is_open());
  EXPECT_THROW(read(in, record_xml, v[0]), std::string);
  close(in);
  EXPECT_TRUE(in.bad() && !is_open(in));
}

// As a file of one node each, or with records one after another.
TEST_F(Records, VolumesAndSeveralRecords)
{
  const multi1d<LatticeColorMatrix> u = randomLinks();
  LatticeColorMatrix link;
  for (const Wren_volfmt_t volfmt : {WRENIO_SINGLEFILE, WRENIO_MULTIFILE, WRENIO_PARTFILE}) {
    // The format's number goes into the name, so the three passes do not meet each other's files.
    const std::string file = path("volume" + std::to_string(volfmt));
    WrenFileWriter out(document("file", 1), file, volfmt, WRENIO_SERIAL);
    for (int mu = 0; mu < Nd; ++mu) write(out, document("record", mu), u[mu]);
    out.close();
    XMLReader file_xml, record_xml;
    WrenFileReader in(file_xml, file, WRENIO_SERIAL);
    for (int mu = 0; mu < Nd; ++mu) {
      read(in, record_xml, link);
      // Records come back in the order of writing; the number in the document shows that it still
      // belongs to the field beside it.
      EXPECT_EQ(valueIn(record_xml, "/record"), mu);
      EXPECT_EQ(toDouble(norm2(link - u[mu])), 0);
    }
  }
}

// What comes from a file without documents can be stored and read back.
TEST_F(Records, EmptyDocuments)
{
  XMLReader never, file_xml, record_xml;
  XMLBufferWriter empty;
  // A reader that was never opened yields no text, so both the file's and the record's documents
  // are empty.
  empty << never;
  LatticeReal f, g;
  random(f);
  WrenFileWriter out(empty, path("empty"), WRENIO_SINGLEFILE, WRENIO_SERIAL);
  write(out, empty, f);
  out.close();
  WrenFileReader in(file_xml, path("empty"), WRENIO_SERIAL);
  read(in, record_xml, g);
  EXPECT_EQ(toDouble(norm2(f - g)), 0);
  EXPECT_FALSE(record_xml.is_open());
}

// --- What ends the run ---

template <class To, class From> void readAs(const From& object, To copy)
{
  const std::string file = fatalCaseFile("record");
  WrenFileWriter out(document("file", 5), file, WRENIO_SINGLEFILE, WRENIO_SERIAL);
  write(out, document("record", 6), object);
  // Without this the reader below could meet a file whose end is not written yet.
  out.close();
  XMLReader file_xml, record_xml;
  WrenFileReader in(file_xml, file, WRENIO_SERIAL);
  read(in, record_xml, copy);
}

FATAL_TEST(Records, FewerFieldsThanTheRecord, "Failed to read data")
{
  makeLattice({4, 4, 4, 4});
  // The record holds four fields and the array has room for three, so the sizes must be compared
  // before the data are accepted.
  readAs(randomLinks(), multi1d<LatticeColorMatrix>(3));
}
FATAL_TEST(Records, ConstantsAreNoField, "Failed to read data")
{
  makeLattice({4, 4, 4, 4});
  readAs(Real(1), LatticeReal());
}
FATAL_TEST(Records, FieldsAreNoConstants, "Failed to read data")
{
  makeLattice({4, 4, 4, 4});
  readAs(LatticeReal(zero), Real(1));
}
FATAL_TEST(Records, VolumeFormat, "Unknown value for wren_volfmt 3")
{
  makeLattice({4, 4, 4, 4});
  // The three known formats are tried in VolumesAndSeveralRecords; the cast makes a value outside
  // them.
  WrenFileWriter(document("file", 5), "/tmp/never", Wren_volfmt_t(3), WRENIO_SERIAL);
}
FATAL_TEST(Records, Missing, "WrenFileReader: failed to open file /nowhere/file")
{
  makeLattice({4, 4, 4, 4});
  XMLReader file_xml;
  WrenFileReader in(file_xml, "/nowhere/file", WRENIO_SERIAL);
}

// A disk with room for so many bytes a file.
void writeOnDisk(rlim_t bytes, const auto& object)
{
  // By default this signal kills the process when a file outgrows its limit. Ignored, the write
  // returns an error instead, as on a full disk, and the library can report it.
  std::signal(SIGXFSZ, SIG_IGN);
  // The limit holds for each file by itself, not for their sum.
  const rlimit limit = {bytes, bytes};
  setrlimit(RLIMIT_FSIZE, &limit);
  const std::string file = fatalCaseFile("full");
  WrenFileWriter out(document("file", 5), file, WRENIO_SINGLEFILE, WRENIO_SERIAL);
  write(out, document("record", 6), object);
  out.close();
}
FATAL_TEST(Records, FullDisk, "LRL_write_bytes: some error has occurred")
{
  makeLattice({4, 4, 4, 4});
  // 256 sites with 4 matrices of 18 doubles make 147456 bytes, so the limit is met in the middle
  // of the field.
  writeOnDisk(100000, randomLinks());
}
// The record's documents do not fit: the caller goes on, and does not get past the close.
FATAL_TEST(Records, BadWriter, "WrenFileWriter: error writing file /")
{
  makeLattice({4, 4, 4, 4});
  // A single real is tiny; it is the documents around it that exceed 1000 bytes. write() returns
  // nonetheless, and close() has to end the run.
  writeOnDisk(1000, Real(1));
}
} // namespace
