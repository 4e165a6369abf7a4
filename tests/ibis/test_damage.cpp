// Damaged files and full disks: the same status on every process, or the end of the run.
#include "ibis/lattice.h"
#include "ibis/scratch.h"
#include "ibis/stored_record.h"

#include <csignal>
#include <fstream>
#include <functional>
#include <memory>
#include <sys/resource.h>

namespace {

// Stands for a null reader, so that one status column can hold it beside the library's codes.
constexpr int notOpened = 1;

// From here on no file of this process grows beyond this size.
void limitFiles(std::size_t size)
{
  // By default this signal ends the process; ignored, a write beyond the limit fails with an error
  // that the library can report.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  // Lowers just the soft limit: the hard one stays, without which removeLimit could not go back
  // up.
  limit.rlim_cur = size;
  setrlimit(RLIMIT_FSIZE, &limit);
}

void removeLimit()
{
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  limit.rlim_cur = limit.rlim_max;
  setrlimit(RLIMIT_FSIZE, &limit);
}

// Writes a file of one record and reads it back as a single status. The lattice comes first
// because the field and the layout are made from its extents.
struct TestFile
{
  TestLattice lattice;
  // 288 doubles are 2304 bytes a site, and 144 sites make 331776 bytes of data.
  TestField<double> field = TestField<double>::filled(lattice, 288);
  Ibis_Layout layout = lattice.layout();
  Ibis_String xml;

  explicit TestFile() { Ibis_string_set(&xml, "<xml/>"); }

  Ibis_Writer* open(const std::string& name, int volfmt)
  {
    return Ibis_open_write(&xml, name.c_str(), volfmt, &layout, nullptr);
  }
  int write(Ibis_Writer* out)
  {
    const std::unique_ptr<Ibis_RecordInfo> info(Ibis_create_record_info(0, "Lattice", "D", 3, 4, 2304, 1));
    return Ibis_write(out, info.get(), &xml, field.get, 2304, 8, &field);
  }

  // The first status that is not 0.
  int read(const std::string& name) { return read(name, field); }
  // The data are read only after good record info, but an opened reader is closed in either case.
  // The first failure decides the status.
  template <class T> int read(const std::string& name, TestField<T>& to)
  {
    Ibis_String text;
    Ibis_Reader* in = Ibis_open_read(&text, name.c_str(), &layout, nullptr);
    if (!in) return notOpened;
    Ibis_RecordInfo info;
    int status = Ibis_read_record_info(in, &info, &text);
    if (status == 0) status = Ibis_read_record_data(in, to.put, to.bytes(), sizeof(T), &to);
    Ibis_close_read(in);
    return status;
  }
};

// A configuration with every kind of record. Its texts are longer than a stream's buffer, its other records shorter.
struct Configuration : TestFile
{
  Configuration() { Ibis_string_set(&xml, std::string(5000, 'x').c_str()); }

  bool write(const std::string& name, int volfmt)
  {
    const Ibis_Oflag oflag = {Ibis_SERIAL, 1, 1, &xml};
    Ibis_Writer* out = Ibis_open_write(&xml, name.c_str(), volfmt, &layout, &oflag);
    if (!out) return false;
    const std::unique_ptr<Ibis_RecordInfo> info(Ibis_create_record_info(0, "Wren_F3_ColorMatrix", "F", 3, 4, 72, 4));
    const int status = Ibis_write(out, info.get(), &xml, links.get, links.bytes(), 4, &links);
    // Closes first, so that the writer is closed after a failed write too; either failure makes
    // the result false.
    return Ibis_close_write(out) == 0 && status == 0;
  }
  bool read(const std::string& name) { return TestFile::read(name, links) == 0; }

  TestField<float> links = TestField<float>::filled(lattice, 72);
};

// Sizes of the master's file that end in the header, in the data and just before the end of each of its records.
std::vector<std::size_t> placesIn(const std::string& name)
{
  std::ifstream in(name, std::ios::binary);
  const std::string file{std::istreambuf_iterator<char>(in), {}};
  std::vector<std::size_t> places;
  for (std::size_t at = 0; at < file.size();) {
    std::size_t length = 0;
    // The length stands big-endian in bytes 8 to 15 of a header. Without the unsigned cast a byte
    // from 0x80 up could be sign-extended and spoil the sum.
    for (int i = 8; i < 16; ++i) length = length << 8 | std::uint8_t(file[at + i]);
    // A record at 0 with 800 bytes of data gives 0, 100, 144 + 100 = 244 and 144 + 799 = 943.
    places.insert(places.end(), {at, at + 100, at + 144 + length / 8, at + 144 + length - 1});
    // Records are padded to 8 bytes: after 10 bytes of data the next header is 144 + 16 = 160
    // further on.
    at += 144 + (length + 7) / 8 * 8;
  }
  Skua_barrier(); // before anybody changes the file
  return places;
}

// The stream for writing is a temporary, closed at the end of its statement, so the new content is
// out before the caller goes on to a barrier.
void edit(const std::string& name, const std::function<void(std::string&)>& change)
{
  std::ifstream in(name, std::ios::binary);
  std::string content{std::istreambuf_iterator<char>(in), {}};
  change(content);
  std::ofstream(name, std::ios::binary) << content;
}

// Flips a bit at this distance from the type of a record.
auto flip(const std::string& type, int distance)
{
  return [=](std::string& file) { file.at(file.find(type) + distance) ^= 1; };
}

auto replace(const std::string& from, const std::string& to)
{
  // The uses below swap texts of equal length, since the length in the record's header is not
  // adjusted.
  return [=](std::string& file) { file.replace(file.find(from), from.size(), to); };
}

// Cuts the file where the header of this record begins.
auto cutAt(const std::string& type)
{
  // The type begins 16 bytes into the header, after the magic number, flags and length.
  return [=](std::string& file) { file.resize(file.find(type) - 16); };
}

} // namespace

using Damage = ScratchTest;

TEST_F(Damage, SingleFile)
{
  const std::string name = path("file");
  // Distances count from the first byte of the type: -16 is the start of the header, 128 the start
  // of the data. At -3 stands the length's byte worth 65536, so the flip turns 331776 (0x51000)
  // into 266240. Two or three bytes into a type the flip spoils its name, and the record is not
  // found under it. In the checksum, distance 2 hits the tag and 7 the number behind it.
  const struct
  {
    std::function<void(std::string&)> change;
    int status;
  } cases[] = {
      {[](std::string&) {}, 0},
      {[](std::string& file) { file.clear(); }, notOpened},
      {flip("plover-private-file-xml", -16), notOpened}, // magic number
      {replace("4 2 3 6", "4 2 6 3"), notOpened},
      {replace("<volfmt>0", "<volfmt>7"), notOpened},
      {replace("<dims>", "<dimz>"), notOpened},
      {replace("<spacetime>4", "<spacetime>5"), notOpened},
      {cutAt("plover-file-xml"), notOpened},
      {cutAt("plover-private-record-xml"), Ibis_EOF},
      {flip("plover-private-record-xml", -16), Ibis_ERR_OPEN_READ},
      {flip("<ploverRecord", 5), Ibis_ERR_PRIVATE_REC_INFO},
      {replace("<typesize>2304", "<typesize>1152"), Ibis_ERR_BAD_READ_BYTES},
      {flip("plover-binary-data", -3), Ibis_ERR_BAD_READ_BYTES}, // its length
      {flip("plover-binary-data", 3), Ibis_EOF},
      {flip("plover-binary-data", 128 + 100000), Ibis_CHECKSUM_MISMATCH},
      {flip("<sumb>", 7), Ibis_CHECKSUM_MISMATCH},
      {flip("<sumb>", 2), Ibis_ERR_CHECKSUM_INFO},
      {flip("plover-checksum", 2), Ibis_ERR_CHECKSUM_INFO},
      {cutAt("plover-checksum"), Ibis_ERR_CHECKSUM_INFO},
  };
  // A new file and field for each case, since a read may leave damaged numbers in the field that
  // would go into the next file.
  for (const auto& c : cases) {
    TestFile file;
    Ibis_Writer* out = file.open(name, Ibis_SINGLEFILE);
    ASSERT_TRUE(out);
    ASSERT_EQ(file.write(out), 0);
    ASSERT_EQ(Ibis_close_write(out), 0);
    if (Skua_is_primary_node()) edit(name, c.change);
    Skua_barrier();
    EXPECT_EQ(file.read(name), c.status) << "case " << &c - cases;
  }
  EXPECT_EQ(TestFile().read(path("nothing")), notOpened);
}

// What the last node finds in its file all nodes hear of.
TEST_F(Damage, PartOfAVolume)
{
  const int last = Skua_get_number_of_nodes() - 1;
  if (last == 0) GTEST_SKIP();
  const std::string name = path("volume"), part = name + ".vol000" + std::to_string(last);
  // Four bytes of the site list hold a rank, so 128 + 3 changes the first rank by one. At -2
  // stands the length's byte worth 256: with 2 nodes the list of 72 ranks has 288 bytes and then
  // claims 32.
  const struct
  {
    std::function<void(std::string&)> change;
    int status;
  } cases[] = {
      {[](std::string& file) { file.clear(); }, notOpened},
      {flip("plover-sitelist", 128 + 3), notOpened},
      {flip("plover-sitelist", -2), notOpened}, // its length, as in a volume of another number of nodes
      {flip("plover-binary-data", 128 + 1000), Ibis_CHECKSUM_MISMATCH},
      {cutAt("plover-binary-data"), Ibis_EOF},
  };
  for (const auto& c : cases) {
    TestFile file;
    Ibis_Writer* out = file.open(name, Ibis_MULTIFILE);
    ASSERT_TRUE(out);
    ASSERT_EQ(file.write(out), 0);
    ASSERT_EQ(Ibis_close_write(out), 0);
    if (Skua_get_node_number() == last) edit(part, c.change);
    Skua_barrier();
    EXPECT_EQ(file.read(name), c.status) << "case " << &c - cases;
  }
}

TEST_F(Damage, FullDisk)
{
  TestFile file;
  // /dev/full can be opened but refuses written bytes for lack of space, so a null here means that
  // the failure is noticed while the file is being opened.
  EXPECT_EQ(file.open("/dev/full", Ibis_SINGLEFILE), nullptr);
  EXPECT_EQ(file.open(path("no/folder"), Ibis_SINGLEFILE), nullptr);

  // Full in the metadata, in the data, and in the last node's part of a volume.
  const int last = Skua_get_number_of_nodes() - 1;
  const std::string name = path("full"), part = last == 0 ? name : name + ".vol000" + std::to_string(last);
  const struct
  {
    int volfmt, node;
    std::string name;
    // Bytes that still fit after opening. 100 are less than the 144 of a record's header; 100000
    // are less than the 331776 of the data; 10000 are less than a node's share, which is 41472
    // with 8 nodes.
    std::size_t room;
  } cases[] = {
      {Ibis_SINGLEFILE, 0, name, 100}, {Ibis_SINGLEFILE, 0, name, 100000}, {Ibis_MULTIFILE, last, part, 10000}};
  for (const auto& c : cases) {
    Ibis_Writer* out = file.open(name, c.volfmt);
    ASSERT_TRUE(out);
    if (Skua_get_node_number() == c.node) limitFiles(std::filesystem::file_size(c.name) + c.room);
    EXPECT_LT(file.write(out), 0);
    EXPECT_EQ(Ibis_close_write(out), Ibis_ERR_CLOSE);
    // Comes before the next case opens its file, which the limit would hit as well.
    removeLimit();
  }
}

TEST_F(Damage, FileCutInAField)
{
  TestFile file;
  const std::string name = path("cut");
  Ibis_Writer* out = file.open(name, Ibis_SINGLEFILE);
  file.write(out);
  Ibis_close_write(out);
  if (Skua_is_primary_node()) std::filesystem::resize_file(name, 200000);
  EXPECT_NE(file.read(name), 0);
}

TEST_F(Damage, TextLongerThanTheFile)
{
  TestFile file;
  const std::string name = path("long");
  Ibis_close_write(file.open(name, Ibis_SINGLEFILE));
  if (Skua_is_primary_node())
    edit(name, [](std::string& content) { content.at(content.find("plover-file-xml") - 7) = 1; }); // 2^48 bytes
  EXPECT_NE(file.read(name), 0);
}

TEST_F(Damage, NoPartOfAConfigurationPassesForTheWhole)
{
  for (const int volfmt : {Ibis_SINGLEFILE, Ibis_MULTIFILE}) {
    const std::string name = path("links" + std::to_string(volfmt));
    const std::string master = volfmt == Ibis_SINGLEFILE || Skua_get_number_of_nodes() == 1 ? name : name + ".vol0000";
    Configuration file;
    ASSERT_TRUE(file.write(name, volfmt));
    ASSERT_TRUE(file.read(name));
    const std::vector<std::size_t> places = placesIn(master);
    // Four places for each record: eight records in a single file, and the site list as the ninth
    // in a volume.
    ASSERT_EQ(places.size(), 4u * (master == name ? 8 : 9));

    // From the longest to the shortest, so that one file can be cut again and again without being
    // written anew.
    for (auto size = places.rbegin(); size != places.rend(); ++size) {
      if (Skua_is_primary_node()) std::filesystem::resize_file(master, *size);
      EXPECT_FALSE(file.read(name)) << "cut at " << *size;
    }
    for (const std::size_t size : places) {
      if (Skua_is_primary_node()) limitFiles(size);
      const bool written = file.write(name, volfmt);
      // Lifted before the expectation, as the limit would also cut a report that goes to a file.
      removeLimit();
      EXPECT_FALSE(written) << "disk full at " << size;
    }
  }
}

TEST_F(Damage, ContainersWithoutThisConfiguration)
{
  const auto format = [](const std::string& precision, const std::string& lt) {
    return stored(storedMB, "ildg-format",
                  "<ildgFormat><version>1.0</version><field>su3gauge</field><precision>" + precision +
                      "</precision><lx>4</lx><ly>2</ly><lz>3</lz>" + lt + "</ildgFormat>");
  };
  const std::string other = stored(storedMB | storedME, "other", "anything");
  const std::string data = stored(storedME, "ildg-binary-data", TestField<float>::stored(144, 72));
  std::string endless = other;
  // Overwrites the length field, which then claims 2^64 - 1 bytes.
  std::fill_n(endless.begin() + 8, 8, char(0xFF));
  const std::pair<std::string, int> cases[] = {
      {other + format("32", "<lt>6</lt>") + data, 0},
      {other + data, notOpened},
      {endless + format("32", "<lt>6</lt>") + data, notOpened},
      {format("32", "") + data, notOpened},
      {format("32", "<lt>8</lt>") + data, notOpened},
      {format("32", "<lt>6</lt>") + other, Ibis_EOF},
      {format("64", "<lt>6</lt>") + data, Ibis_ERR_BAD_READ_BYTES},
  };
  for (const auto& c : cases) {
    if (Skua_is_primary_node()) std::ofstream(path("alien"), std::ios::binary) << c.first;
    TestFile file;
    TestField<float> links(file.lattice, 72);
    EXPECT_EQ(file.read(path("alien"), links), c.second) << "case " << &c - cases;
    // The numbers start at zero and none of the filled ones is zero, so equality shows that the
    // field really arrived. It must hold for status 0 and for no other.
    EXPECT_EQ(links.numbers == links.filled(file.lattice, 72).numbers, c.second == 0);
  }
}

TEST_F(Damage, WhatACallerGetsWrongIsRefusedOnEveryNode)
{
  TestFile file;
  const std::string name = path("refused");
  EXPECT_EQ(Ibis_open_write(&file.xml, name.c_str(), Ibis_SINGLEFILE, nullptr, nullptr), nullptr);
  if (Skua_get_number_of_nodes() > 1) { // one node writes a single file whatever it is asked for
    EXPECT_EQ(file.open(name, 3), nullptr);
  }

  Ibis_Writer* out = file.open(name, Ibis_SINGLEFILE);
  const auto write = [&](int globaldata, int typesize, std::size_t size) {
    const std::unique_ptr<Ibis_RecordInfo> info(Ibis_create_record_info(globaldata, "Lattice", "D", 3, 4, typesize, 1));
    return Ibis_write(out, info.get(), &file.xml, file.field.get, size, 8, &file.field);
  };
  // Refused before any byte goes out: the good write that follows is the file's first record and
  // reads back.
  EXPECT_EQ(write(Ibis_FIELD, 2304, 1152), Ibis_ERR_BAD_WRITE_BYTES);
  EXPECT_EQ(file.write(out), 0) << "nothing was written before";
  // 262152 is 2^18 + 8, still a multiple of the 8-byte word.
  EXPECT_EQ(write(Ibis_FIELD, 262152, 262152), Ibis_ERR_BAD_WRITE_BYTES) << "a site larger than the buffer";
  Ibis_close_write(out);
  EXPECT_EQ(file.read(name), 0);

  Ibis_Reader* in = Ibis_open_read(&file.xml, name.c_str(), &file.layout, nullptr);
  ASSERT_TRUE(in);
  // Neither the checksum nor the data can be had before the record info has been read.
  EXPECT_EQ(Ibis_read_checksum(in), Ibis_ERR_READ_STATE);
  EXPECT_EQ(Ibis_read_record_data(in, file.field.put, 2304, 8, &file.field), Ibis_ERR_READ_STATE);
  Ibis_close_read(in);
}
