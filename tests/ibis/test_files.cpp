// Lattice files on any number of processes: every byte of them, and what comes back.
#include "ibis/lattice.h"
#include "ibis/scratch.h"
#include "ibis/stored_record.h"

#include "DML_route.h"
#include "Ibis_files.h"

#include <zlib.h>

#include <algorithm>
#include <fstream>
#include <memory>
#include <numeric>
#include <stdio_ext.h>
#include <sys/mman.h>

namespace {

const std::string declaration = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";

std::string contents(const std::string& file)
{
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

// Texts are stored with their terminating zero, which counts in the record's length.
std::string text(const std::string& s) { return s + '\0'; }

// The master's text: the other nodes have none to give.
Ibis_String fromMaster(const char* text)
{
  Ibis_String s;
  if (Skua_is_primary_node()) Ibis_string_set(&s, text);
  return s;
}

// Holds the three fields that write stores, in an order that expectRead follows. A change to the
// records or their order needs the same change in expectedFile, which spells out the bytes.
class Files : public ScratchTest
{
protected:
  // Stands before the fields in the class, since they are filled from its extents. These are
  // static, so another TestLattice changes them for this one too.
  TestLattice lattice;

  // Three kinds of records: a gauge field, a field in single precision of several buffers, and global data.
  void write(const std::string& name, int volfmt, int serpar = Ibis_SERIAL, int mode = 1)
  {
    const Ibis_Layout layout = lattice.layout();
    const Ibis_String xml = fromMaster("<file/>");
    Ibis_String lfn = fromMaster("lfn://test");
    const Ibis_Oflag oflag = {serpar, mode, 1, &lfn};
    Ibis_Writer* out = Ibis_open_write(&xml, name.c_str(), volfmt, &layout, &oflag);
    ASSERT_TRUE(out);
    // The last argument counts the numbers of one datum: 18 doubles are the 144 bytes of the type
    // size, and 72 / 18 = 4 data make a site.
    writeRecord(out, gauge, 0, "Wren_D3_ColorMatrix", "D", 18);
    writeRecord(out, propagator, 0, "Lattice", "F", 576);
    writeRecord(out, global, 1, "Scalar", "D", 1);
    EXPECT_EQ(Ibis_close_write(out), 0);
  }

  template <class T>
  void writeRecord(Ibis_Writer* out, TestField<T>& field, int globaldata, const char* type, const char* precision,
                   int numbers)
  {
    const Ibis_String xml = fromMaster(type);
    const std::unique_ptr<Ibis_RecordInfo> info(
        Ibis_create_record_info(globaldata, type, precision, 3, 4, int(numbers * sizeof(T)), field.count / numbers));
    EXPECT_EQ(Ibis_write(out, info.get(), &xml, field.get, field.bytes(), sizeof(T), &field), 0);
  }

  // Takes the next record in the order that a reader asks for, info first and then the data, with
  // a wrong call before and after the good one.
  template <class T> void expectRecord(Ibis_Reader* in, const TestField<T>& expected, const char* type)
  {
    Ibis_RecordInfo info;
    Ibis_String xml;
    ASSERT_EQ(Ibis_read_record_info(in, &info, &xml), 0);
    EXPECT_STREQ(Ibis_get_datatype(&info), type);
    EXPECT_STREQ(Ibis_string_ptr(&xml), type);
    TestField<T> found = expected;
    // The fields as filled hold no negative number, so a place that the read leaves out shows as
    // -1.
    std::fill(found.numbers.begin(), found.numbers.end(), T(-1));
    // A datum of the wrong size is refused without using up the record, as the right call after it
    // must still succeed.
    EXPECT_EQ(Ibis_read_record_data(in, found.put, found.bytes() + 1, sizeof(T), &found), Ibis_ERR_BAD_READ_BYTES);
    EXPECT_EQ(Ibis_read_record_data(in, found.put, found.bytes(), sizeof(T), &found), 0);
    // The data are spent now: without new record info a second read is out of order.
    EXPECT_EQ(Ibis_read_record_data(in, found.put, found.bytes(), sizeof(T), &found), Ibis_ERR_READ_STATE);
    EXPECT_EQ(found.numbers, expected.numbers);
  }

  void expectRead(const std::string& name, const Ibis_Iflag* iflag = nullptr)
  {
    const Ibis_Layout layout = lattice.layout();
    Ibis_String xml;
    Ibis_Reader* in = Ibis_open_read(&xml, name.c_str(), &layout, iflag);
    ASSERT_TRUE(in);
    EXPECT_STREQ(Ibis_string_ptr(&xml), "<file/>");
    expectRecord(in, gauge, "Wren_D3_ColorMatrix");
    EXPECT_STREQ(Ibis_get_ILDG_LFN(in), "lfn://test");
    EXPECT_EQ(Ibis_get_ildgstyle(in), 1);
    expectRecord(in, propagator, "Lattice");
    expectRecord(in, global, "Scalar");
    Ibis_RecordInfo info;
    EXPECT_EQ(Ibis_read_record_info(in, &info, &xml), Ibis_EOF);
    EXPECT_EQ(Ibis_close_read(in), 0);
  }

  TestField<double> gauge = TestField<double>::filled(lattice, 72);
  TestField<float> propagator = TestField<float>::filled(lattice, 576);
  TestField<double> global = TestField<double>::filled(lattice, 5, true);
};

// The CRC of a site, rotated by its rank modulo 29 and modulo 31, goes into the two sums by
// exclusive or. So the order in which sites are taken does not matter, but their ranks do: at rank
// 30 the rotations are by 1 and by 30.
std::string checksum(const std::string& data, std::size_t size)
{
  std::uint32_t a = 0, b = 0;
  for (std::size_t rank = 0; rank * size < data.size(); ++rank) {
    const auto crc = std::uint32_t(crc32(0, reinterpret_cast<const Bytef*>(&data[rank * size]), uInt(size)));
    a ^= std::rotl(crc, int(rank % 29));
    b ^= std::rotl(crc, int(rank % 31));
  }
  char xml[200];
  std::snprintf(xml, sizeof xml,
                "<ploverChecksum><version>1.0</version><suma>%x</suma><sumb>%x</sumb></ploverChecksum>", a, b);
  return stored(storedME, "plover-checksum", text(declaration + xml));
}

// The two records that open a message. The second has no flags, since data and checksum follow in
// the same message. The dots hold the place of a date, as eraseDates leaves it.
std::string recordXML(const std::string& type, const std::string& elements)
{
  return stored(storedMB, "plover-private-record-xml",
                text(declaration + "<ploverRecord><version>1.0</version><date>" + std::string(28, '.') + "</date>" +
                     elements + "</ploverRecord>")) +
         stored(0, "plover-record-xml", text(type));
}

const std::string ildgFormat = declaration + "<ildgFormat xmlns=\"http://www.lqcd.org/ildg\""
                                             " xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\""
                                             " xsi:schemaLocation=\"http://www.lqcd.org/ildg filefmt.xsd\">"
                                             "<version>1.0</version><field>su3gauge</field><precision>64</precision>"
                                             "<lx>4</lx><ly>2</ly><lz>3</lz><lt>6</lt></ildgFormat>";

// The whole file that Files::write makes, without the dates.
std::string expectedFile()
{
  // The data with ranks ascending, however the sites are spread over nodes: 144 sites of 576 and
  // of 2304 bytes, and 40 bytes of global data.
  const std::string gauge = TestField<double>::stored(144, 72), propagator = TestField<float>::stored(144, 576),
                    global = TestField<double>::stored(1, 5);
  // Only the gauge field is stored as ildg-binary-data, with the format and the file name before
  // it; the other two are plover-binary-data. The number given to checksum is the bytes of a site,
  // or of the whole global data.
  return stored(storedMB, "plover-private-file-xml",
                text(declaration + "<ploverFile><version>1.1</version><spacetime>4</spacetime><dims>4 2 3 6 </dims>"
                                   "<volfmt>0</volfmt></ploverFile>")) +
         stored(storedME, "plover-file-xml", text("<file/>")) +
         recordXML("Wren_D3_ColorMatrix",
                   "<globaldata>0</globaldata><datatype>Wren_D3_ColorMatrix</datatype><precision>D</precision>"
                   "<colors>3</colors><spins>4</spins><typesize>144</typesize><datacount>4</datacount>") +
         stored(0, "ildg-format", text(ildgFormat)) + stored(0, "ildg-data-lfn", text("lfn://test")) +
         stored(0, "ildg-binary-data", gauge) + checksum(gauge, 576) +
         recordXML("Lattice", "<globaldata>0</globaldata><datatype>Lattice</datatype><precision>F</precision>"
                              "<colors>3</colors><spins>4</spins><typesize>2304</typesize><datacount>1</datacount>") +
         stored(0, "plover-binary-data", propagator) + checksum(propagator, 2304) +
         recordXML("Scalar", "<globaldata>1</globaldata><datatype>Scalar</datatype><precision>D</precision>"
                             "<colors>3</colors><spins>4</spins><typesize>8</typesize><datacount>5</datacount>") +
         stored(0, "plover-binary-data", global) + checksum(global, 40);
}

// Writes dots over the dates in place. The length stays, on which the record's header and padding
// depend.
void eraseDates(std::string& file)
{
  for (std::size_t at = 0; (at = file.find("<date>", at)) != file.npos;) {
    at += 6;
    std::fill(file.begin() + at, file.begin() + file.find("</date>", at), '.');
  }
}

} // namespace

// The processes share the sites out differently for each number of them, but the file is compared
// with bytes that do not depend on it. What was written serially or in parallel is then read in
// the same way.
TEST_F(Files, SingleFileIsTheSameForAnyNumberOfProcesses)
{
  for (const int serpar : {Ibis_SERIAL, Ibis_PARALLEL}) {
    const std::string name = path("single" + std::to_string(serpar));
    write(name, Ibis_SINGLEFILE, serpar);
    if (Skua_is_primary_node()) {
      std::string found = contents(name);
      eraseDates(found);
      EXPECT_TRUE(found == expectedFile()) << "mode " << serpar;
    }
    const Ibis_Iflag iflag = {serpar, -1};
    expectRead(name, &iflag);
  }
}

TEST_F(Files, ModeDecidesWhatStays)
{
  const std::string name = path("twice");
  // The first two writes leave one copy between them, and each of the two with mode 2 adds one
  // behind it, the last of them in parallel. That makes three.
  for (const int mode : {1, 0, 2}) write(name, Ibis_SINGLEFILE, Ibis_SERIAL, mode);
  write(name, Ibis_SINGLEFILE, Ibis_PARALLEL, 2);
  // Comes after the writes, in which all nodes take part.
  if (!Skua_is_primary_node()) return;
  std::string found = contents(name);
  eraseDates(found);
  EXPECT_TRUE(found == expectedFile() + expectedFile() + expectedFile());
}

TEST_F(Files, VolumesComeBack)
{
  for (const int volfmt : {Ibis_MULTIFILE, Ibis_PARTFILE}) {
    const std::string name = path("volume" + std::to_string(volfmt));
    write(name, volfmt, Ibis_PARALLEL); // which volumes are not
    expectRead(name);
    const Ibis_Iflag iflag = {Ibis_PARALLEL, volfmt};
    expectRead(name, &iflag);
    const int node = Skua_get_node_number();
    // Node 0 is left out of the comparison, as its file holds the metadata too.
    if (node == 0) continue;
    // Another node's file: its ranks, in the order of its own sites or ascending, and one record a field.
    const std::string file = contents(name + ".vol000" + std::to_string(node));
    // With 2 processes, index 0 of node 1 is its last site (3, 1, 2, 5), of rank 3 + 4 * (1 + 2 *
    // (2 + 3 * 5)) = 143. For Ibis_PARTFILE the ranks are sorted, and the same site comes last.
    std::vector<std::uint32_t> ranks;
    for (int index = 0; index < lattice.sitesOnNode(); ++index) {
      int x[4];
      lattice.getCoords(x, node, index);
      ranks.push_back(DML_lex_rank(x, 4, lattice.size.data()));
    }
    if (volfmt == Ibis_PARTFILE) std::sort(ranks.begin(), ranks.end());
    const std::string gauge = TestField<double>::stored(144, 72), propagator = TestField<float>::stored(144, 576);
    std::string sites, parts[2];
    for (const std::uint32_t rank : ranks) {
      // A rank takes four bytes, big-endian; the highest, 143, fits in the last one.
      sites += {0, 0, 0, char(rank)};
      parts[0] += gauge.substr(rank * 576, 576);
      parts[1] += propagator.substr(rank * 2304, 2304);
    }
    EXPECT_TRUE(file == stored(storedMB | storedME, "plover-sitelist", sites) +
                            stored(storedMB | storedME, "ildg-binary-data", parts[0]) +
                            stored(storedMB | storedME, "plover-binary-data", parts[1]));
  }
}

TEST_F(Files, EachLevelOfVerbosityAddsItsLines)
{
  const bool volume = Skua_get_number_of_nodes() > 1;
  const std::string name = path("told"), format = volume ? "multifile" : "singlefile";
  // The number is the first level at which the line appears; below it the line must be missing.
  // With one process the mode is not changed, and 5 lies beyond the levels tried, so that line
  // must not appear at all.
  const std::pair<int, std::string> lines[] = {
      {1,
       "(0): ILDG format not supported for datatype Lattice and datacount 1 and dimension 4.  ILDG format cancelled."},
      {2, "(0): Opened " + name + " for writing in " + format + " format\n"},
      {2, "(0): Opened " + name + " for reading in " + format + " mode\n"},
      {3, "(0): LFN = \"lfn://test\"\n"},
      {3, "(0): private record XML = \"" + declaration + "<ploverRecord>"},
      {3, "(0): Wrote field. datatype Scalar globaltype 1 \n              precision D colors 3 spins 4 count 5\n"},
      {3, "(0): Read field. datatype Lattice globaltype 0 \n"},
      {volume ? 3 : 5, "Ibis_open_read(0): changed mode from Ibis_PARALLEL to Ibis_SERIAL \n"},
      {4, "(0): wrote user file XML  = \"<file/>\"\n"},
      {4, "(0): user record XML = \"Scalar\"\n"},
      {4, "(0): I/O for " + std::to_string(lattice.sitesOnNode()) + " sites \n"},
      {4, " OK\n"},
  };
  for (int level = 0; level <= 4; ++level) {
    Ibis_verbose(level);
    testing::internal::CaptureStdout();
    write(name, Ibis_MULTIFILE);
    const Ibis_Iflag iflag = {Ibis_PARALLEL, -1};
    expectRead(name, &iflag);
    const std::string said = testing::internal::GetCapturedStdout();
    // Puts the level back to 0 and gets the one set above in return.
    EXPECT_EQ(Ibis_verbose(0), level);
    if (!Skua_is_primary_node()) continue;
    for (const auto& [from, line] : lines) EXPECT_EQ(said.find(line) != said.npos, level >= from) << level << line;
  }
}

TEST_F(Files, ReadsAnyContainerWithAConfiguration)
{
  const std::string name = path("alien");
  // The configuration stands first at the very beginning and then behind a message of another
  // kind, which the reader has to pass over. The comment record before the data is passed over as
  // well.
  for (const std::string first : {"", "other"}) {
    if (Skua_is_primary_node())
      std::ofstream(name, std::ios::binary)
          << (first.empty() ? first : stored(storedMB | storedME, first, "anything"))
          << stored(storedMB, "ildg-format",
                    "<ildgFormat>\n <version>1.0</version> <field>su3gauge</field>\n"
                    " <precision>64</precision> <lx>4</lx> <ly>2</ly> <lz>3</lz> <lt>6</lt>\n"
                    "</ildgFormat>\n")
          << stored(0, "comment", "") << stored(storedME, "ildg-binary-data", TestField<double>::stored(144, 72));
    // The nodes must not open the file before the primary node has written it.
    Skua_barrier();
    const Ibis_Layout layout = lattice.layout();
    Ibis_String xml;
    Ibis_Reader* in = Ibis_open_read(&xml, name.c_str(), &layout, nullptr);
    ASSERT_TRUE(in);
    EXPECT_EQ(Ibis_get_read_format(in), 2);
    EXPECT_NE(std::string(Ibis_string_ptr(&xml)).find("<NonPloverFile/>"), std::string::npos);
    Ibis_RecordInfo info;
    ASSERT_EQ(Ibis_read_record_info(in, &info, &xml), 0);
    EXPECT_NE(std::string(Ibis_string_ptr(&xml)).find("<NonPloverRecord/>"), std::string::npos);
    TestField<double> found(lattice, 72);
    EXPECT_EQ(Ibis_read_record_data(in, found.put, 576, 8, &found), 0);
    EXPECT_EQ(found.numbers, gauge.numbers);
    Ibis_close_read(in);
  }
}

// Moves a field one site at a time: the field is opened, its sites follow by rank, and it is
// closed. Every node makes the call for each rank, whoever owns the site.
TEST_F(Files, SiteBySite)
{
  const Ibis_Layout layout = lattice.layout();
  const Ibis_String xml = fromMaster("");
  Ibis_Writer* out = Ibis_open_write(&xml, path("sites").c_str(), Ibis_SINGLEFILE, &layout, nullptr);
  ASSERT_TRUE(out);
  DML_Checksum written, read;
  std::uint64_t nbytes = 0;
  const std::unique_ptr<Ibis_RecordInfo> info(Ibis_create_record_info(0, "Wren_D3_ColorMatrix", "D", 3, 4, 144, 4));
  ASSERT_EQ(Ibis_write_record_info(out, info.get(), &xml, 576), 0);
  // The address of the checksum is handed over here and its sums are compared after the field is
  // closed, so it has to live until then.
  ASSERT_EQ(Ibis_init_write_field(out, 576, &written), 0);
  for (int rank = 0; rank < lattice.volume(); ++rank)
    ASSERT_EQ(Ibis_seek_write_field_datum(out, rank, gauge.get, 4, 576, 8, &gauge), 0);
  ASSERT_EQ(Ibis_close_write_field(out, &nbytes), 0);
  // Counted on the primary node alone: 144 sites of 576 bytes. The others get 0.
  EXPECT_EQ(nbytes, Skua_is_primary_node() ? 144u * 576 : 0u);
  EXPECT_EQ(Ibis_close_write(out), 0);

  Ibis_String found;
  Ibis_Reader* in = Ibis_open_read(&found, path("sites").c_str(), &layout, nullptr);
  ASSERT_TRUE(in);
  EXPECT_STREQ(Ibis_string_ptr(&found), "");
  TestField<double> field(lattice, 72);
  // No record info is read first, so opening the field has to find its record by itself.
  ASSERT_EQ(Ibis_init_read_field(in, 576, &read), 0);
  for (int rank = 0; rank < lattice.volume(); ++rank)
    ASSERT_EQ(Ibis_seek_read_field_datum(in, rank, field.put, 4, 576, 8, &field), 0);
  ASSERT_EQ(Ibis_close_read_field(in, &nbytes), 0);
  EXPECT_EQ(field.numbers, gauge.numbers);
  EXPECT_EQ(read.suma, written.suma);
  EXPECT_EQ(read.sumb, written.sumb);
  Ibis_close_read(in);
}

// The site loop, the functions for a node's own file and the checksum's parts against one another.
TEST_F(Files, EveryNodeItsOwnRecord)
{
  const Ibis_Layout given = lattice.layout();
  const DML_Layout layout = Ibis_copy_layout(&given, DML_io_node, 0);
  const std::string all = TestField<double>::stored(144, 72), name = path("own" + std::to_string(layout.this_node));
  const std::unique_ptr<DML_SiteList> sites(Ibis_create_sitelist(&layout, Ibis_MULTIFILE, Ibis_SERIAL));
  std::string own;
  DML_Checksum expected, written, read;
  // The loop starts with a valid rank, hence the test at its end. It goes through this node's
  // sites in the order of the site list, and own gathers their bytes in that order.
  DML_SiteRank rank = DML_init_site_loop(sites.get());
  do {
    own += all.substr(rank * 576, 576);
    DML_Checksum site;
    DML_checksum_accum(&site, rank, &all[rank * 576], 576);
    DML_checksum_peq(&expected, &site);
  } while (DML_next_site_loop(&rank, sites.get()));

  LRL_FileWriter* out = LRL_open_write_file(name.c_str(), 1);
  LRL_RecordWriter* writer = LRL_open_write_record(out, 1, 1, own.size(), "own");
  // Has to take the sites in the same order as the loop above, which the comparison of the file's
  // bytes shows.
  EXPECT_EQ(DML_multifile_out(writer, gauge.get, 4, 576, 8, &gauge, &layout, &written), own.size());
  LRL_close_write_record(writer);
  LRL_close_write_file(out);
  EXPECT_TRUE(contents(name) == stored(storedMB | storedME, "own", own));

  std::uint64_t size;
  const char* type;
  int status;
  TestField<double> found(lattice, 72);
  LRL_FileReader* in = LRL_open_read_file(name.c_str());
  LRL_RecordReader* reader = LRL_open_read_record(in, &size, &type, &status);
  // Takes the sites from the layout, since the file holds no site list, just this one record.
  EXPECT_EQ(DML_multifile_in(reader, found.put, 4, 576, 8, &found, &layout, &read), own.size());
  LRL_close_read_record(reader);
  LRL_close_read_file(in);
  EXPECT_EQ(found.numbers, gauge.numbers);
  for (const DML_Checksum& sum : {written, read})
    EXPECT_EQ(std::pair(sum.suma, sum.sumb), std::pair(expected.suma, expected.sumb));
}

TEST_F(Files, GlobalDataMayStayOnTheMaster)
{
  write(path("single"), Ibis_SINGLEFILE);
  const Ibis_Layout layout = lattice.layout();
  Ibis_String xml;
  Ibis_Reader* in = Ibis_open_read(&xml, path("single").c_str(), &layout, nullptr);
  ASSERT_TRUE(in);
  // Has to be set before the global data are read.
  Ibis_suppress_global_broadcast(in);
  expectRecord(in, gauge, "Wren_D3_ColorMatrix");
  expectRecord(in, propagator, "Lattice");
  // Changed after writing, so the file holds the real numbers. expectRecord fills its field with
  // -1 before reading, and on these nodes that must remain.
  if (!Skua_is_primary_node()) std::fill(global.numbers.begin(), global.numbers.end(), -1.0); // as they were
  expectRecord(in, global, "Scalar");
  Ibis_close_read(in);
}

// Only the last node knows that its part is missing, and any other may be the first to end the run.
TEST_F(Files, TheReasonOfAFailureIsOutBeforeOthersLearnOfIt)
{
  write(path("volume"), Ibis_MULTIFILE);
  const int last = Skua_get_number_of_nodes() - 1;
  if (Skua_get_node_number() == last)
    std::filesystem::remove(path(last ? "volume.vol000" + std::to_string(last) : "volume"));
  // Static, as stdout goes on using the buffer after the test has returned.
  static char buffer[1 << 16];
  // Sends out what was waiting, so that the count below is about the failed open alone.
  std::fflush(stdout);
  std::setvbuf(stdout, buffer, _IOFBF, sizeof buffer); // as into a pipe
  const Ibis_Layout layout = lattice.layout();
  Ibis_String xml;
  EXPECT_FALSE(Ibis_open_read(&xml, path("volume").c_str(), &layout, nullptr));
  // Zero bytes may be waiting when the call returns: a line still in the buffer could be lost if
  // another node ended the run now.
  EXPECT_EQ(__fpending(stdout), 0u);
}

// On 232 = 8 * 29 equal sites every rotation of suma occurs eight times.
TEST_F(Files, AChecksumMayBeZero)
{
  // Replaces the extents that the fixture's lattice shares, so the fixture's own fields no longer
  // fit from here on.
  const TestLattice even({2, 2, 29, 2});
  const Ibis_Layout layout = even.layout();
  const Ibis_String xml = fromMaster("<file/>");
  TestField<double> ones(even, 18), found(even, 18);
  std::fill(ones.numbers.begin(), ones.numbers.end(), 1.0);
  Ibis_Writer* out = Ibis_open_write(&xml, path("uniform").c_str(), Ibis_SINGLEFILE, &layout, nullptr);
  ASSERT_TRUE(out);
  writeRecord(out, ones, 0, "Lattice", "D", 18);
  const std::pair written(Ibis_get_writer_last_checksuma(out), Ibis_get_writer_last_checksumb(out));
  // Eight equal values cancel under exclusive or, so suma vanishes. Since 232 = 7 * 31 + 15,
  // sixteen of the rotations in sumb occur seven times and do not cancel in pairs.
  EXPECT_EQ(written.first, 0u);
  EXPECT_NE(written.second, 0u);
  EXPECT_EQ(Ibis_close_write(out), 0);

  Ibis_String text;
  Ibis_Reader* in = Ibis_open_read(&text, path("uniform").c_str(), &layout, nullptr);
  ASSERT_TRUE(in);
  // The zero must pass as a checksum like any other and not as a missing one.
  expectRecord(in, ones, "Lattice");
  EXPECT_EQ(std::pair(Ibis_get_reader_last_checksuma(in), Ibis_get_reader_last_checksumb(in)), written);
  Ibis_close_read(in);
}

TEST_F(Files, TakesTheLatticeFromTheFile)
{
  write(path("single"), Ibis_SINGLEFILE);
  Ibis_Layout layout = lattice.layout();
  layout.latdim = 0;
  Ibis_String xml;
  Ibis_Reader* in = Ibis_open_read(&xml, path("single").c_str(), &layout, nullptr);
  ASSERT_TRUE(in);
  ASSERT_EQ(Ibis_get_reader_latdim(in), 4);
  EXPECT_EQ(std::vector<int>(Ibis_get_reader_latsize(in), Ibis_get_reader_latsize(in) + 4), lattice.size);
  Ibis_RecordInfo info;
  EXPECT_EQ(Ibis_read_record_info(in, &info, &xml), 0);
  // The record info can be read with such a layout, but the data are refused even with the right
  // size of a datum.
  EXPECT_EQ(Ibis_read_record_data(in, gauge.put, 576, 8, &gauge), Ibis_ERR_BAD_READ_BYTES);
  Ibis_close_read(in);
}

TEST(Records, BeyondFourGigabytesGoInOneCall)
{
  // Memory that nobody touches, but for the bytes that a file begins with, which holds no more of its record.
  const std::size_t size = std::size_t(5) << 30;
  // Untouched pages read as zeros and need no memory of their own, and MAP_NORESERVE asks for no
  // swap space to be set aside.
  void* memory = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  ASSERT_NE(memory, MAP_FAILED);
  std::vector<std::uint32_t> begin(10'000'000);
  std::iota(begin.begin(), begin.end(), 0);
  // The file vanishes when it is closed, so it must stay open to the end; the path below lets the
  // library open it by name.
  std::FILE* file = std::tmpfile();
  const std::string name = "/proc/self/fd/" + std::to_string(fileno(file));
  // The header announces 5 GiB whatever n is, and closing a record that got fewer bytes must still
  // succeed.
  const auto write = [&](const char* name, const void* data, std::size_t n) {
    LRL_FileWriter* out = LRL_open_write_file(name, 1);
    LRL_RecordWriter* record = LRL_open_write_record(out, 1, 1, size, "large");
    EXPECT_EQ(LRL_write_bytes(record, data, n), n);
    EXPECT_EQ(LRL_close_write_record(record), LRL_SUCCESS);
    EXPECT_EQ(LRL_close_write_file(out), LRL_SUCCESS);
  };
  write("/dev/null", memory, size);
  write(name.c_str(), begin.data(), 4 * begin.size());

  LRL_FileReader* in = LRL_open_read_file(name.c_str());
  std::uint64_t found;
  const char* type;
  int status;
  LRL_RecordReader* record = LRL_open_read_record(in, &found, &type, &status);
  // Asked for 5 GiB, the call returns the 40 million bytes that there are.
  EXPECT_EQ(LRL_read_bytes(record, memory, size), 4 * begin.size());
  EXPECT_TRUE(std::equal(begin.begin(), begin.end(), static_cast<std::uint32_t*>(memory)));
  LRL_close_read_record(record);
  LRL_close_read_file(in);
  std::fclose(file);
  munmap(memory, size);
}

TEST(Records, AreFoundByTypeAndPassedByMessage)
{
  std::FILE* file = std::tmpfile();
  const std::string name = "/proc/self/fd/" + std::to_string(fileno(file));
  // Two messages: the first has the records 1, 2 and 3, the second has 4 alone.
  std::ofstream(name, std::ios::binary) << stored(storedMB, "a", "1") << stored(0, "b", "2")
                                        << stored(storedME, "a", "3") << stored(storedMB | storedME, "b", "4");
  LRL_FileReader* in = LRL_open_read_file(name.c_str());
  const char *types[] = {"b", "c"}, *type;
  std::uint64_t size;
  int status = 1;
  char datum = 0;
  // Gives the byte of the next record of type b or c, E at the end of the file and ? for another
  // failure.
  const auto next = [&] {
    LRL_RecordReader* record = LRL_open_read_target_record(in, types, 2, &size, &type, &status);
    if (!record) return status == LRL_EOF ? 'E' : '?';
    // Ten bytes are asked for and one comes: reading stops at the end of the record and leaves out
    // the padding.
    EXPECT_EQ(LRL_read_bytes(record, &datum, 10), 1u);
    EXPECT_EQ(LRL_close_read_record(record), LRL_SUCCESS);
    return datum;
  };
  EXPECT_EQ(next(), '2');
  EXPECT_EQ(next(), '4');
  EXPECT_EQ(next(), 'E');
  EXPECT_EQ(LRL_set_reader_pointer(in, 0), LRL_SUCCESS);
  // From the start this skips the first message and with it the 2, so the next b is the 4.
  EXPECT_EQ(LRL_next_message(in), LRL_SUCCESS);
  EXPECT_EQ(next(), '4');
  EXPECT_EQ(LRL_next_message(in), LRL_ERR_SKIP);

  LRL_set_reader_pointer(in, 0);
  LRL_RecordReader* record = LRL_open_read_record(in, &size, &type, &status);
  // One open reader moves from record to record, over the border between messages and whatever the
  // type.
  for (const char expected : {'2', '3', '4'}) {
    EXPECT_EQ(LRL_next_record(record), LRL_SUCCESS);
    LRL_read_bytes(record, &datum, 1);
    EXPECT_EQ(datum, expected);
  }
  EXPECT_EQ(LRL_seek_read_record(record, std::uint64_t(-1)), LRL_ERR_SEEK);
  EXPECT_EQ(LRL_next_record(record), LRL_ERR_SKIP);
  LRL_close_read_record(record);
  LRL_close_read_file(in);
  std::fclose(file);
}

TEST(Records, AreWrittenOneAtATime)
{
  LRL_FileWriter* out = LRL_open_write_file("/dev/null", 1);
  LRL_RecordWriter* record = LRL_open_write_record(out, 1, 0, 8, "a");
  // A second record is refused as long as the first is open.
  EXPECT_EQ(LRL_open_write_record(out, 0, 1, 8, "b"), nullptr);
  EXPECT_EQ(LRL_seek_write_record(record, std::uint64_t(-1)), LRL_ERR_SEEK);
  EXPECT_EQ(LRL_seek_write_record(nullptr, 0), LRL_ERR_SEEK);
  // Eight bytes were announced and none written, yet closing succeeds.
  EXPECT_EQ(LRL_close_write_record(record), LRL_SUCCESS);
  EXPECT_EQ(LRL_close_write_file(out), LRL_SUCCESS);
}

TEST(Sites, AreSteppedThroughInTheOrderOfTheirRanks)
{
  const int extents[] = {2, 1, 3};
  int* x = DML_allocate_coords(3, __func__, 0);
  char* message = DML_allocate_msg(8, __func__, 0);
  DML_SiteRank rank = 0;
  DML_lex_init(x, 3);
  // The first coordinate runs fastest: ranks 0, 1 and 2 are (0, 0, 0), (1, 0, 0) and (0, 0, 1).
  // The loop tests at its end, since the start is a site too.
  do EXPECT_EQ(DML_lex_rank(x, 3, extents), rank++);
  while (DML_lex_next(x, 3, extents));
  EXPECT_EQ(rank, 6u);

  // A message is a datum and then its rank.
  std::memcpy(DML_msg_datum(message, 8), "abcdefgh", 8);
  *DML_msg_rank(message, 8) = 0x2a2a2a2a;
  DML_byterevn(message, 8, 4);
  DML_byterevn(message, 8, 2); // refused
  // Each word of 4 bytes is turned round, abcd to dcba, and the rank behind the datum is left
  // alone: 8 + 4 = 12 bytes.
  EXPECT_EQ(std::string(message, DML_msg_sizeof(8)), "dcbahgfe****");
  std::free(message);
  std::free(x);
}

TEST(Checksums, Crc32)
{
  std::string data(1000, '\0');
  for (std::size_t i = 0; i < data.size(); ++i) data[i] = char(i * i * 7 + i / 3);
  const auto* bytes = reinterpret_cast<const Bytef*>(data.data());
  // Takes each length up to 200 and then steps of 13, so that long inputs with various remainders
  // are covered; offset 3 moves the start off a word boundary.
  for (std::size_t length = 0; length < 700; length += length < 200 ? 1 : 13)
    for (const std::size_t offset : {0, 3}) {
      EXPECT_EQ(DML_crc32(0, &data[offset], length), crc32(0, bytes + offset, uInt(length)));
      // A checksum can be taken in pieces: the result for the first bytes is the start value for
      // the rest.
      EXPECT_EQ(DML_crc32(DML_crc32(0, &data[0], offset), &data[offset], length),
                crc32(0, bytes, uInt(offset + length)));
    }
  // As in zlib, a null buffer gives the initial value 0, whatever was passed in.
  EXPECT_EQ(DML_crc32(17, nullptr, 5), 0u);
}
