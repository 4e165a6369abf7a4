// Opens, finds, reads and writes the records of a LIME file on one node, and copies the state of an open record.
#include "LRL.h"

#include "lime.h"
#include "skua.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>
#include <string_view>

// Owns both members: the LIME reader works on the stream, so LRL_close_read_file destroys the
// reader first and closes the stream after it.
struct LRL_FileReader
{
  std::FILE* stream;
  LimeReader* lime;
};

struct LRL_FileWriter
{
  std::FILE* stream;
  LimeWriter* lime;
};

// Only borrows the file, which must outlive it. The position and the current header live in the
// file's LimeReader, so record readers of one file all move together.
struct LRL_RecordReader
{
  LRL_FileReader* file;
};

struct LRL_RecordWriter
{
  LRL_FileWriter* file;
};

// Files

LRL_FileReader* LRL_open_read_file(const char* path)
{
  std::FILE* stream = std::fopen(path, "r");
  if (!stream) return nullptr;
  LimeReader* lime = limeCreateReader(stream);
  auto* file = lime ? new (std::nothrow) LRL_FileReader{stream, lime} : nullptr;
  // Null when either the LIME reader or the struct could not be made. The stream is closed here
  // because the caller gets null and has nothing left to close.
  if (!file) {
    limeDestroyReader(lime);
    std::fclose(stream);
  }
  return file;
}

LRL_FileWriter* LRL_open_write_file(const char* path, int mode)
{
  // Any mode but 2 empties a file that exists.
  std::FILE* stream = std::fopen(path, mode == 2 ? "a" : "w");
  if (!stream) {
    std::printf("LRL_open_write_file: failed to open %s for writing\n", path);
    return nullptr;
  }
  LimeWriter* lime = limeCreateWriter(stream);
  auto* file = lime ? new (std::nothrow) LRL_FileWriter{stream, lime} : nullptr;
  if (!file) {
    std::printf("LRL_open_write_file: limeCreateWriter failed\n");
    limeDestroyWriter(lime);
    std::fclose(stream);
  }
  return file;
}

int LRL_close_read_file(LRL_FileReader* file)
{
  if (!file) return LRL_SUCCESS;
  limeDestroyReader(file->lime);
  std::fclose(file->stream);
  delete file;
  return LRL_SUCCESS;
}

int LRL_close_write_file(LRL_FileWriter* file)
{
  if (!file) return LRL_SUCCESS;
  limeDestroyWriter(file->lime);
  // Has to be asked before fclose, which ends the stream. An earlier failed write may show only in
  // this flag, while fclose reports on the last flush.
  const bool lost = std::ferror(file->stream) != 0;
  const bool failed = std::fclose(file->stream) != 0; // writes out what is still in the stream's buffer
  delete file;
  return lost || failed ? LRL_ERR_CLOSE : LRL_SUCCESS;
}

std::int64_t LRL_get_reader_pointer(LRL_FileReader* file) { return limeGetReaderPointer(file->lime); }

int LRL_set_reader_pointer(LRL_FileReader* file, std::int64_t position)
{
  return limeSetReaderPointer(file->lime, position) == LIME_SUCCESS ? LRL_SUCCESS : LRL_ERR_SEEK;
}

// Records for reading

LRL_RecordReader* LRL_open_read_record(LRL_FileReader* file, std::uint64_t* size, const char** type, int* status)
{
  if (!file) return nullptr;
  if (const int lime = limeReaderNextRecord(file->lime); lime != LIME_SUCCESS) {
    *status = lime == LIME_EOF ? LRL_EOF : LRL_ERR_READ;
    // The end of the file is the usual way for a loop over records to stop, so it gives LRL_EOF
    // without a message.
    if (lime != LIME_EOF) std::printf("%s lime error %d getting next record header\n", __func__, lime);
    return nullptr;
  }
  *size = limeReaderBytes(file->lime);
  *type = limeReaderType(file->lime);
  auto* record = new (std::nothrow) LRL_RecordReader{file};
  if (!record) std::printf("%s: Can't malloc reader\n", __func__);
  *status = record ? LRL_SUCCESS : LRL_ERR_READ;
  return record;
}

LRL_RecordReader* LRL_open_read_target_record(LRL_FileReader* file, const char* const types[], int count,
                                              std::uint64_t* size, const char** type, int* status)
{
  // Searches forward only, from where the file stands. A record of another type is closed, which
  // frees its reader, before the next is opened. When none matches, the failing open ends the loop
  // and leaves LRL_EOF in *status.
  while (LRL_RecordReader* record = LRL_open_read_record(file, size, type, status)) {
    // A count of 0 accepts the first record of whatever type. The string_view makes find compare
    // the texts and not the pointers.
    if (count == 0 || std::find(types, types + count, std::string_view(*type)) != types + count) return record;
    *status = LRL_close_read_record(record);
    if (*status != LRL_SUCCESS) return nullptr;
  }
  return nullptr;
}

// LIME moves less than 4 GiB a call: what is larger than this goes in pieces.
static constexpr std::uint64_t piece = 1 << 24;

std::uint64_t LRL_read_bytes(LRL_RecordReader* record, void* buffer, std::uint64_t n)
{
  if (!record) return 0;
  // What is left for later calls; min keeps the unsigned difference from wrapping when n is below
  // a piece. For 40 MiB, rest is 24 MiB and this call reads 16; the next reads 16 and the last 8.
  const std::uint64_t rest = n - std::min(n, piece);
  n -= rest;
  // LIME replaces n by the number of bytes it moved, which the return below relies on.
  if (const int lime = limeReaderReadData(buffer, &n, record->file->lime); lime != LIME_SUCCESS) {
    std::printf("%s: LIME error %d has occurred\n", __func__, lime);
    if (lime != LIME_ERR_READ) return 0; // else n is what the file still had
  }
  // Goes on only after a full piece. A short one means that the data ended, and the sum so far is
  // the answer.
  return rest && n == piece ? n + LRL_read_bytes(record, static_cast<char*>(buffer) + n, rest) : n;
}

int LRL_seek_read_record(LRL_RecordReader* record, std::uint64_t offset)
{
  if (!record || !record->file) return LRL_ERR_SEEK;
  // The 0 counts the offset from the start of the record's data, not from the current position.
  const int lime = limeReaderSeek(record->file->lime, std::int64_t(offset), 0);
  if (lime == LIME_SUCCESS) return LRL_SUCCESS;
  std::printf("LRL_seek_read_record: some error has occurred. status is: %d\n", lime);
  return LRL_ERR_SEEK;
}

int LRL_close_read_record(LRL_RecordReader* record)
{
  if (!record) return LRL_ERR_CLOSE;
  const int lime = limeReaderCloseRecord(record->file->lime);
  // The reader is freed even when LIME reports an error, so the caller must not use or close it
  // again. The file stays open.
  delete record;
  return lime == LIME_SUCCESS ? LRL_SUCCESS : LRL_ERR_CLOSE;
}

int LRL_next_record(LRL_RecordReader* record)
{
  if (!record || !record->file) return LRL_ERR_SKIP;
  // Moves the file to its next record while the caller keeps the same record reader, which then
  // stands for the new record. The end of the file counts as an error here.
  const int lime = limeReaderNextRecord(record->file->lime);
  if (lime == LIME_SUCCESS) return LRL_SUCCESS;
  std::printf("LRL_next_record: LIME error %d\n", lime);
  return LRL_ERR_SKIP;
}

int LRL_next_message(LRL_FileReader* file)
{
  if (!file) return LRL_ERR_SKIP;
  int last = 0;
  // Steps over headers until one carries the message end flag. With three records ahead and the
  // flag on the third, it stops there, and the next open gives the first record of the following
  // message.
  while (!last) {
    const int lime = limeReaderNextRecord(file->lime);
    last = limeReaderMEFlag(file->lime);
    std::printf("LRL_next_message skipping msg_end %d status %d\n", last, lime);
    if (lime != LIME_SUCCESS) {
      std::printf("LRL_next_message: LIME error %d\n", lime);
      return LRL_ERR_SKIP;
    }
  }
  return LRL_SUCCESS;
}

// Records for writing

LRL_RecordWriter* LRL_create_record_writer(LRL_FileWriter* file)
{
  if (!file) return nullptr;
  // Nothing reaches the file yet: LRL_write_record_header must come before any data.
  auto* record = new (std::nothrow) LRL_RecordWriter{file};
  if (!record) std::printf("%s: Can't malloc writer\n", __func__);
  return record;
}

int LRL_write_record_header(LRL_RecordWriter* record, int MB, int ME, std::uint64_t size, const char* type)
{
  if (!record) return LRL_ERR_WRITE;
  LimeRecordHeader* header = limeCreateHeader(MB, ME, type, size);
  const int lime = limeWriteRecordHeader(header, record->file->lime);
  // The header serves this one write, so it is freed before the status is looked at, on success
  // and failure alike.
  limeDestroyHeader(header);
  if (lime == LIME_SUCCESS) return LRL_SUCCESS;
  std::printf("%s: fatal error. LIME status is: %d\n", __func__, lime);
  return LRL_ERR_WRITE;
}

LRL_RecordWriter* LRL_open_write_record(LRL_FileWriter* file, int MB, int ME, std::uint64_t size, const char* type)
{
  LRL_RecordWriter* record = LRL_create_record_writer(file);
  // Also passes on the null of a failed creation.
  if (!record || LRL_write_record_header(record, MB, ME, size, type) == LRL_SUCCESS) return record;
  // A plain delete, not LRL_close_write_record, as no LIME record was opened that would need
  // closing.
  delete record;
  return nullptr;
}

std::uint64_t LRL_write_bytes(LRL_RecordWriter* record, const void* buffer, std::uint64_t n)
{
  if (!record) return 0;
  // Pieces as in LRL_read_bytes: 20,000,000 bytes go as 16,777,216 and then 3,222,784.
  const std::uint64_t rest = n - std::min(n, piece);
  n -= rest;
  if (const int lime = limeWriteRecordData(buffer, &n, record->file->lime); lime != LIME_SUCCESS) {
    std::printf("LRL_write_bytes: some error has occurred. status is: %d\n", lime);
    if (lime != LIME_ERR_WRITE) Skua_abort(1);
  }
  // After a short piece the rest is not tried, since it would land at the wrong place in the
  // record.
  return rest && n == piece ? n + LRL_write_bytes(record, static_cast<const char*>(buffer) + n, rest) : n;
}

int LRL_seek_write_record(LRL_RecordWriter* record, std::uint64_t offset)
{
  if (!record) {
    std::printf("LRL_seek_write_record: null record writer\n");
    return LRL_ERR_SEEK;
  }
  if (!record->file) {
    std::printf("LRL_seek_write_record: null file writer\n");
    return LRL_ERR_SEEK;
  }
  const int lime = limeWriterSeek(record->file->lime, std::int64_t(offset), 0);
  if (lime == LIME_SUCCESS) return LRL_SUCCESS;
  std::printf("LRL_seek_write_record: LIME error %d\n", lime);
  return LRL_ERR_SEEK;
}

int LRL_close_write_record(LRL_RecordWriter* record)
{
  if (!record) return LRL_ERR_CLOSE;
  // Success here does not yet mean that the data are on disk: the stream may still buffer them,
  // and LRL_close_write_file tells whether they got there.
  const int lime = limeWriterCloseRecord(record->file->lime);
  delete record;
  return lime == LIME_SUCCESS ? LRL_SUCCESS : LRL_ERR_CLOSE;
}

// State copies

template <class State> static void copyState(const State& state, void** copy, std::size_t* size, const char* failure)
{
  *copy = std::malloc(sizeof(State));
  *size = *copy ? sizeof(State) : 0;
  // A flat copy of the bytes: a pointer within the state is copied as an address, not what it
  // points to. On failure the caller finds a null copy and size 0.
  if (*copy)
    std::memcpy(*copy, &state, sizeof(State));
  else
    std::printf("%s", failure);
}

void LRL_get_reader_state(LRL_RecordReader* record, void** copy, std::size_t* size)
{
  copyState<LimeReaderState>(*record->file->lime, copy, size, "LRL_get_reader_state: Can't malloc reader state\n");
}

void LRL_get_writer_state(LRL_RecordWriter* record, void** copy, std::size_t* size)
{
  copyState<LimeWriterState>(*record->file->lime, copy, size, "LRL_get_writer_state: Can't malloc writer state\n");
}

int LRL_set_reader_state(LRL_RecordReader* record, const void* copy)
{
  // The record must already belong to a file opened on this node; the copy only brings in the
  // state. The seek below then puts this node's stream at the start of the data, wherever the
  // copied reader stood.
  if (limeReaderSetState(record->file->lime, static_cast<const LimeReaderState*>(copy)) != LIME_SUCCESS)
    return LRL_ERR_SETSTATE;
  return LRL_seek_read_record(record, 0);
}

int LRL_set_writer_state(LRL_RecordWriter* record, const void* copy)
{
  if (limeWriterSetState(record->file->lime, static_cast<const LimeWriterState*>(copy)) != LIME_SUCCESS)
    return LRL_ERR_SETSTATE;
  return LRL_seek_write_record(record, 0);
}

// Matches the malloc in copyState. A copy that failed is null, which free ignores.
void LRL_destroy_reader_state_copy(void* copy) { std::free(copy); }
void LRL_destroy_writer_state_copy(void* copy) { std::free(copy); }
