// The container, byte by byte, and what its two streams accept.
#include "ibis/scratch.h"
#include "ibis/stored_record.h"
#include "support/fatal_cases.h"

#include "lime.h"

#include <fstream>
#include <iterator>
#include <vector>

namespace {

// Runs a writer and a reader on one container in a scratch folder and compares the resulting bytes
// with those that stored() builds. A test passes its steps to write(), which closes the file
// before bytes() or read() looks at it. Inside the steps, header() and record() write, and data()
// reads. An ASSERT that fails in the steps leaves only the lambda, so the stream is still closed.
class Lime : public ScratchTest
{
protected:
  std::string file = path("container");

  // Opens the container for writing and runs the steps on its writer.
  template <class Steps> void write(Steps steps)
  {
    std::FILE* stream = std::fopen(file.c_str(), "w");
    LimeWriter* w = limeCreateWriter(stream);
    steps(w);
    // The writer goes first, while its stream is still open; it does not close the stream itself.
    limeDestroyWriter(w);
    ASSERT_EQ(std::fclose(stream), 0);
  }

  template <class Steps> void read(Steps steps)
  {
    std::FILE* stream = std::fopen(file.c_str(), "r");
    // Stops here if the file is missing, before a reader is made on a null stream.
    ASSERT_TRUE(stream);
    LimeReader* r = limeCreateReader(stream);
    steps(r);
    limeDestroyReader(r);
    std::fclose(stream);
  }

  std::string bytes() const
  {
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }
};

// Returns the status instead of asserting it, so that tests can also expect refusals. The header
// object can be freed as soon as it is written.
int header(LimeWriter* w, int MB, int ME, const std::string& type, std::uint64_t length)
{
  LimeRecordHeader* h = limeCreateHeader(MB, ME, type.c_str(), length);
  const int status = limeWriteRecordHeader(h, w);
  limeDestroyHeader(h);
  return status;
}

void record(LimeWriter* w, int MB, int ME, const std::string& type, const std::string& data)
{
  ASSERT_EQ(header(w, MB, ME, type, data.size()), LIME_SUCCESS);
  // The count goes in as the bytes offered and comes back as the bytes written.
  std::uint64_t n = data.size();
  ASSERT_EQ(limeWriteRecordData(data.data(), &n, w), LIME_SUCCESS);
  ASSERT_EQ(n, data.size());
  ASSERT_EQ(limeWriterCloseRecord(w), LIME_SUCCESS);
}

// Returns the bytes that arrived, which may be fewer than n, or the status as text. With 8 bytes
// left, asking for 100 gives those 8; at the end of a record the result is "status -6".
std::string data(LimeReader* r, std::uint64_t n)
{
  std::string buffer(n, '?');
  const int status = limeReaderReadData(buffer.data(), &n, r);
  return status == LIME_SUCCESS ? buffer.substr(0, n) : "status " + std::to_string(status);
}

} // namespace

TEST_F(Lime, StoresRecordsAsTheyAreReadElsewhere)
{
  // The type field has 128 bytes: one name fills it without room for a zero, the other is cut to
  // fit.
  const std::string longest(128, 't'), tooLong(130, 'u');
  write([&](LimeWriter* w) {
    // The two flags become the top bits of a byte: 1, 0 gives 0x80, 0, 1 gives 0x40 and 1, 1 gives
    // 0xC0.
    record(w, 1, 0, "first", "thirteen byte");
    record(w, 0, 0, "empty", "");
    record(w, 0, 1, longest, "sixteen bytes ..");
    record(w, 1, 1, tooLong, "x");
  });
  EXPECT_EQ(bytes(), stored(0x80, "first", "thirteen byte") + stored(0, "empty", "") +
                         stored(0x40, longest, "sixteen bytes ..") + stored(0xC0, tooLong, "x"));

  read([&](LimeReader* r) {
    EXPECT_EQ(limeReaderMBFlag(r), -1);
    ASSERT_EQ(limeReaderNextRecord(r), LIME_SUCCESS);
    EXPECT_EQ(data(r, 5), "thirt");
    // Padding follows from the length of the record, not from the position: 13 bytes need 3 more
    // to reach 16.
    EXPECT_EQ(limeReaderPadBytes(r), 3u);
    // The refused seek leaves the position alone, so the next read goes on at byte 5.
    EXPECT_EQ(limeReaderSeek(r, 0, 2), LIME_ERR_SEEK);
    EXPECT_EQ(data(r, 100), "een byte");
    EXPECT_EQ(data(r, 0), "status -6");
    ASSERT_EQ(limeReaderNextRecord(r), LIME_SUCCESS);
    EXPECT_STREQ(limeReaderType(r), "empty");
    EXPECT_EQ(data(r, 1), "status -6");
    ASSERT_EQ(limeReaderNextRecord(r), LIME_SUCCESS);
    EXPECT_EQ(limeReaderType(r), longest);
    EXPECT_EQ(limeReaderMEFlag(r), 1);
    // Taken inside the third record, the pointer leads to the fourth: after returning to it, the
    // next record is the one holding "x". Returning also works after the end of the file was met.
    const std::int64_t last = limeGetReaderPointer(r);
    ASSERT_EQ(limeReaderNextRecord(r), LIME_SUCCESS);
    EXPECT_EQ(limeReaderType(r), tooLong.substr(0, 128));
    EXPECT_EQ(limeReaderNextRecord(r), LIME_EOF);
    ASSERT_EQ(limeSetReaderPointer(r, last), LIME_SUCCESS);
    ASSERT_EQ(limeReaderNextRecord(r), LIME_SUCCESS);
    EXPECT_EQ(data(r, 9), "x");
  });
}

TEST_F(Lime, KeepsRecordsAndMessagesInOrder)
{
  write([&](LimeWriter* w) {
    std::uint64_t n = 1;
    // Without an open record nothing is written, and the count comes back as 0.
    EXPECT_EQ(limeWriteRecordData("x", &n, w), LIME_ERR_PARAM);
    EXPECT_EQ(n, 0u);
    EXPECT_EQ(limeWriteRecordHeader(nullptr, w), LIME_ERR_PARAM);
    EXPECT_EQ(header(w, 1, 0, "a", 4), LIME_SUCCESS);
    // Record "a" still lacks its data. Once its 4 bytes are there, the next header is accepted
    // without an explicit close.
    EXPECT_EQ(header(w, 0, 0, "b", 4), LIME_ERR_RECORD_OPEN);
    n = 10; // more than the record takes
    EXPECT_EQ(limeWriteRecordData("0123456789", &n, w), LIME_SUCCESS);
    EXPECT_EQ(n, 4u);
    EXPECT_EQ(header(w, 0, 0, "b", 4), LIME_SUCCESS);
    EXPECT_EQ(limeWriterCloseRecord(w), LIME_SUCCESS); // nothing written: a gap
    // No record has ended the message begun by "a", so a second beginning is refused.
    EXPECT_EQ(header(w, 1, 0, "c", 4), LIME_ERR_MBME);
    EXPECT_EQ(header(w, 0, 1, "c", 4), LIME_SUCCESS);
    // The data is written back to front: "23" at byte 2, then 4 back to the start and "01" there,
    // giving "0123".
    EXPECT_EQ(limeWriterSeek(w, 2, 0), LIME_SUCCESS);
    n = 2;
    EXPECT_EQ(limeWriteRecordData("23", &n, w), LIME_SUCCESS);
    EXPECT_EQ(limeWriterSeek(w, -4, 1), LIME_SUCCESS);
    EXPECT_EQ(limeWriterSeek(w, -1, 1), LIME_ERR_SEEK);
    // Seeking from the end is refused here too, but with another status than the reader's.
    EXPECT_EQ(limeWriterSeek(w, 0, 2), LIME_ERR_WRITE);
    n = 2;
    // The record stays open; destroying the writer must still leave a complete container.
    EXPECT_EQ(limeWriteRecordData("01", &n, w), LIME_SUCCESS);
  });
  EXPECT_EQ(bytes(), stored(0x80, "a", "0123") + stored(0, "b", std::string(4, '\0')) + stored(0x40, "c", "0123"));
}

TEST_F(Lime, SeekingStopsAtTheEndOfTheRecord)
{
  write([&](LimeWriter* w) {
    ASSERT_EQ(header(w, 1, 0, "a", 3), LIME_SUCCESS);
    // The seek stops at byte 3, the end of the record. If it went to 1000, "b" would not start
    // right behind the padding.
    EXPECT_EQ(limeWriterSeek(w, 1000, 0), LIME_SUCCESS);
    EXPECT_EQ(limeWriterCloseRecord(w), LIME_SUCCESS);
    record(w, 0, 1, "b", "behind");
  });
  EXPECT_EQ(bytes(), stored(0x80, "a", std::string(3, '\0')) + stored(0x40, "b", "behind"));
  read([&](LimeReader* r) {
    ASSERT_EQ(limeReaderNextRecord(r), LIME_SUCCESS);
    EXPECT_EQ(limeReaderSeek(r, 1000, 1), LIME_SUCCESS);
    EXPECT_EQ(data(r, 1), "status -6");
    ASSERT_EQ(limeReaderNextRecord(r), LIME_SUCCESS);
    EXPECT_EQ(data(r, 6), "behind");
  });
}

TEST_F(Lime, PassesOverRecordsBeyondFourGigabytes)
{
  // Too large for 32 bits, and 3 over a multiple of 8, so that 5 bytes of padding follow.
  const std::uint64_t size = (std::uint64_t(5) << 30) + 3;
  write([&](LimeWriter* w) {
    ASSERT_EQ(header(w, 1, 0, "sparse", size), LIME_SUCCESS);
    std::uint64_t all = size;
    // The buffer holds a single byte, so the refusal must come before any data is touched. The
    // record stays usable.
    EXPECT_EQ(limeWriteRecordData("", &all, w), LIME_ERR_WRITE) << "not in one piece";
    // Skipping to the last 4 bytes leaves a gap, so the test need not write five gigabytes.
    ASSERT_EQ(limeWriterSeek(w, std::int64_t(size - 4), 0), LIME_SUCCESS);
    std::uint64_t n = 4;
    ASSERT_EQ(limeWriteRecordData("tail", &n, w), LIME_SUCCESS);
    ASSERT_EQ(limeWriterCloseRecord(w), LIME_SUCCESS);
    record(w, 0, 1, "behind", "found");
  });
  // Two headers of 144 bytes, the large record with 5 bytes of padding, and "found" filled up from
  // 5 to 8.
  EXPECT_EQ(std::filesystem::file_size(file), 144 + size + 5 + 144 + 8);
  read([&](LimeReader* r) {
    ASSERT_EQ(limeReaderNextRecord(r), LIME_SUCCESS);
    char byte;
    std::uint64_t all = size;
    EXPECT_EQ(limeReaderReadData(&byte, &all, r), LIME_ERR_READ) << "not in one piece";
    ASSERT_EQ(limeReaderSeek(r, std::int64_t(size - 4), 0), LIME_SUCCESS);
    EXPECT_EQ(data(r, 4), "tail");
    // Back at the start, closing has to pass over the whole record to find the next one.
    ASSERT_EQ(limeReaderSeek(r, 0, 0), LIME_SUCCESS);
    ASSERT_EQ(limeReaderCloseRecord(r), LIME_SUCCESS);
    ASSERT_EQ(limeReaderNextRecord(r), LIME_SUCCESS);
    EXPECT_EQ(data(r, 5), "found");
  });
}

TEST_F(Lime, ReportsWhatIsNoHeader)
{
  const std::string good = stored(0xC0, "a", "data");
  std::string endless = good;
  // Bytes 8 to 15 hold the length, here the largest 64-bit number. The header itself is accepted,
  // but the step to the next record fails.
  for (int i = 8; i < 16; ++i) endless[i] = char(0xFF);
  const struct
  {
    std::string content;
    // What two calls in a row return. A header cut short counts as the end of the file, while 144
    // wrong bytes are a read error and are used up, so that the end follows.
    int first, second;
  } cases[] = {
      {"", LIME_EOF, LIME_EOF},
      {good.substr(0, 100), LIME_EOF, LIME_EOF},
      {good, LIME_SUCCESS, LIME_EOF},
      {good + std::string(144, 'x'), LIME_SUCCESS, LIME_ERR_READ},
      {std::string(144, 'x'), LIME_ERR_READ, LIME_EOF},
      {endless + good, LIME_SUCCESS, LIME_ERR_SEEK},
  };
  for (const auto& c : cases) {
    std::ofstream(file, std::ios::binary) << c.content;
    read([&](LimeReader* r) {
      EXPECT_EQ(limeReaderNextRecord(r), c.first);
      EXPECT_EQ(limeReaderNextRecord(r), c.second);
    });
  }
  file = path("."); // a folder opens, and cannot be read
  read([](LimeReader* r) { EXPECT_EQ(limeReaderNextRecord(r), LIME_ERR_READ); });
  EXPECT_EQ(limeReaderNextRecord(nullptr), LIME_ERR_PARAM);
}

TEST(LimeBytes, Swap)
{
  std::vector<unsigned char> b{1, 2, 3, 4, 5, 6, 7, 8};
  lime_byte_swap(b.data(), 4, 2);
  EXPECT_EQ(b, (std::vector<unsigned char>{4, 3, 2, 1, 8, 7, 6, 5}));
  // Works on the result of the first swap, reversing all eight bytes as one word.
  lime_byte_swap(b.data(), 8, 1);
  EXPECT_EQ(b, (std::vector<unsigned char>{5, 6, 7, 8, 1, 2, 3, 4}));
}

FATAL_TEST(Lime, UnknownVersion, "Unknown Lime Version")
{
  std::string content = stored(0xC0, "a", "data");
  // Bytes 4 and 5 hold the version with the high byte first, so this makes it 2 and leaves the
  // rest of the header valid.
  content[5] = 2;
  std::FILE* stream = std::tmpfile();
  std::fwrite(content.data(), 1, content.size(), stream);
  // The stream stands behind the written bytes; without this the reader would meet the end of the
  // file.
  std::rewind(stream);
  limeReaderNextRecord(limeCreateReader(stream));
}

FATAL_TEST(Lime, OddWordSize, "byte_swap: unsupported word size = 3")
{
  char buffer[3];
  lime_byte_swap(buffer, 3, 1);
}
