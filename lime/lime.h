// The LIME container: records, each a 144-byte header with data and padding, one after another in a file.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <string>

enum LimeStatus {
  LIME_SUCCESS = 0,
  LIME_ERR_PARAM = -2,
  LIME_ERR_RECORD_OPEN = -3,
  LIME_ERR_WRITE = -5,
  LIME_EOR = -6,
  LIME_EOF = -7,
  LIME_ERR_READ = -8,
  LIME_ERR_SEEK = -9,
  LIME_ERR_MBME = -10,
};

struct LimeRecordHeader
{
  int version = 1;
  int MB = 0, ME = 0; // the record begins, ends a message
  std::string type;
  std::uint64_t length = 0;
};

LimeRecordHeader* limeCreateHeader(int MB, int ME, const char* type, std::uint64_t length);
void limeDestroyHeader(LimeRecordHeader* header);

// Where a LIME writer stands in its file. Plain data, so that another process can take it over and go on in the record.
struct LimeWriterState
{
  int lastMB = 1, lastME = 0;
  bool messageComplete = false;
  bool headerExpected = true;    // no record is open
  std::uint64_t total = 0;       // bytes of data that the open record has room for
  std::uint64_t left = 0;        // total less all bytes written so far, wherever they went: at 0 the record closes
  std::uint64_t written = 0;     // where in the record's data the next byte goes
  std::uint64_t recordStart = 0; // where in the file the record's data begin
  int padding = 0;
};

struct LimeWriter : LimeWriterState
{
  std::FILE* file = nullptr;
};

LimeWriter* limeCreateWriter(std::FILE* file);
int limeDestroyWriter(LimeWriter* w);
int limeWriteRecordHeader(const LimeRecordHeader* header, LimeWriter* w);
int limeWriteRecordData(const void* buf, std::uint64_t* n, LimeWriter* w);
int limeWriterCloseRecord(LimeWriter* w);
int limeWriterSeek(LimeWriter* w, std::int64_t offset, int whence);
int limeWriterSetState(LimeWriter* w, const LimeWriterState* copy);

struct LimeReaderState
{
  bool started = false; // a header has been read
  int isLast = 0;
  std::uint64_t total = 0, left = 0, read = 0, recordStart = 0; // as in LimeWriterState, with bytes read for written
  int padding = 0;
};

struct LimeReader : LimeReaderState
{
  std::FILE* file = nullptr;
  LimeRecordHeader* header = nullptr;
};

LimeReader* limeCreateReader(std::FILE* file);
int limeDestroyReader(LimeReader* r);
int limeReaderNextRecord(LimeReader* r);
int limeReaderReadData(void* buf, std::uint64_t* n, LimeReader* r);
int limeReaderCloseRecord(LimeReader* r);
int limeReaderSeek(LimeReader* r, std::int64_t offset, int whence);
int limeReaderSetState(LimeReader* r, const LimeReaderState* copy);
int limeSetReaderPointer(LimeReader* r, std::int64_t position);
std::int64_t limeGetReaderPointer(LimeReader* r);

int limeReaderMBFlag(const LimeReader* r);
int limeReaderMEFlag(const LimeReader* r);
const char* limeReaderType(const LimeReader* r);
std::uint64_t limeReaderBytes(const LimeReader* r);
std::size_t limeReaderPadBytes(const LimeReader* r);

constexpr int lime_padding(std::uint64_t n) { return int(-n % 8); }
int lime_big_endian();
std::uint16_t big_endian_short(std::uint16_t n);
std::uint32_t big_endian_long(std::uint32_t n);
std::uint64_t big_endian_long_long(std::uint64_t n);
void lime_byte_swap(void* buf, std::size_t word, std::size_t count);
