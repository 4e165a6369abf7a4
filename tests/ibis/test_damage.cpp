// Damaged files and full disks: the same status on every process, or the end of the run.
#include "ibis/lattice.h"
#include "ibis/scratch.h"
#include "support/fatal_cases.h"

#include <csignal>
#include <fstream>
#include <functional>
#include <memory>
#include <sys/resource.h>

namespace {

constexpr int notOpened = 1;

// From here on this file of one node takes so many bytes more.
void limitFile(const std::string& name, std::size_t room, int node = 0)
{
  if (Skua_get_node_number() != node) return;
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  limit.rlim_cur = std::filesystem::file_size(name) + room;
  setrlimit(RLIMIT_FSIZE, &limit);
}

void removeLimit()
{
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  limit.rlim_cur = limit.rlim_max;
  setrlimit(RLIMIT_FSIZE, &limit);
}

struct TestFile
{
  TestLattice lattice;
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
  int read(const std::string& name)
  {
    Ibis_Reader* in = Ibis_open_read(&xml, name.c_str(), &layout, nullptr);
    if (!in) return notOpened;
    Ibis_RecordInfo info;
    int status = Ibis_read_record_info(in, &info, &xml);
    if (status == 0) status = Ibis_read_record_data(in, field.put, 2304, 8, &field);
    Ibis_close_read(in);
    return status;
  }
};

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
  return [=](std::string& file) { file.replace(file.find(from), from.size(), to); };
}

// Cuts the file where the header of this record begins.
auto cutAt(const std::string& type)
{
  return [=](std::string& file) { file.resize(file.find(type) - 16); };
}

} // namespace

using Damage = ScratchTest;

TEST_F(Damage, SingleFile)
{
  const std::string name = path("file");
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
  const struct
  {
    std::function<void(std::string&)> change;
    int status;
  } cases[] = {
      {[](std::string& file) { file.clear(); }, notOpened},
      {flip("plover-sitelist", 128 + 3), notOpened},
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
  EXPECT_EQ(file.open("/dev/full", Ibis_SINGLEFILE), nullptr);
  EXPECT_EQ(file.open(path("no/folder"), Ibis_SINGLEFILE), nullptr);

  // Full in the metadata, in the data, and in the last node's part of a volume.
  const int last = Skua_get_number_of_nodes() - 1;
  const std::string name = path("full"), part = last == 0 ? name : name + ".vol000" + std::to_string(last);
  const struct
  {
    int volfmt, node;
    std::string name;
    std::size_t room;
  } cases[] = {
      {Ibis_SINGLEFILE, 0, name, 100}, {Ibis_SINGLEFILE, 0, name, 100000}, {Ibis_MULTIFILE, last, part, 10000}};
  for (const auto& c : cases) {
    Ibis_Writer* out = file.open(name, c.volfmt);
    ASSERT_TRUE(out);
    limitFile(c.name, c.room, c.node);
    EXPECT_LT(file.write(out), 0);
    EXPECT_EQ(Ibis_close_write(out), Ibis_ERR_CLOSE);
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
