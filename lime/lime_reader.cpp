// Reading LIME files: from record to record, and the data of each one, forwards or from any position.
#include "lime_disk.h"

#include "skua.h"

#include <algorithm>
#include <cinttypes>
#include <cstring>
#include <limits>
#include <new>

// Returns null when memory is short. The reader starts with no record, at whatever position the
// file has.
LimeReader* limeCreateReader(std::FILE* file) { return new (std::nothrow) LimeReader{{}, file, nullptr}; }

// Accepts null. The file stays open, since the reader only borrows it.
int limeDestroyReader(LimeReader* r)
{
  if (r) limeDestroyHeader(r->header);
  delete r;
  return LIME_SUCCESS;
}

// The null pointer keeps a second call from freeing the header again, and tells the accessors
// below that there is none.
static void dropHeader(LimeReader* r)
{
  limeDestroyHeader(r->header);
  r->header = nullptr;
}

// Reads a header where the file stands. The old one goes first, so after a failure r has none and
// limeReaderType returns null.
static int readHeader(LimeReader* r)
{
  const char* name = "lime::readAndParseHeader";
  dropHeader(r);
  LimeDiskHeader disk;
  // 18 words of 8 bytes are the 144 bytes of a header. A file that ends within them counts as
  // ended, like one that ends before them.
  const std::size_t words = std::fread(&disk, 8, 18, r->file);
  if (words != 18) {
    if (std::feof(r->file)) return LIME_EOF;
    std::fprintf(stderr, "%s read %zu but wanted %d\n", name, words, 18);
    return LIME_ERR_READ;
  }
  if (const auto magic = big_endian_long(disk.magic); magic != limeMagic) {
    std::fprintf(stderr, "%s: wrong magic number: read %x but wanted %x\n", name, magic, limeMagic);
    return LIME_ERR_READ;
  }
  if (big_endian_short(disk.version) != 1) {
    std::fprintf(stderr, "%s Unknown Lime Version\n", name);
    Skua_abort(1);
  }
  // The length is bounded because a type that fills all 128 characters has no zero after it.
  const std::string type(disk.type, strnlen(disk.type, sizeof disk.type));
  r->header = limeCreateHeader((disk.flags & limeMB) != 0, (disk.flags & limeME) != 0, type.c_str(),
                               big_endian_long_long(disk.length));
  if (!r->header) {
    std::fprintf(stderr, "%s ERROR; Couldn't create header\n", name);
    Skua_abort(1);
  }
  return LIME_SUCCESS;
}

// The end of the data is the start of the next header: the padding is passed with it.
static int moveTo(LimeReader* r, std::uint64_t position)
{
  // A position past the end is moved back to the end and still counts as success.
  if (position > r->total) {
    std::printf("Seeking past end of data\n");
    std::fflush(stdout);
    position = r->total;
  }
  // With 13 bytes of data and 3 of padding, position 13 leads to recordStart + 16, but position 12
  // to recordStart + 12.
  const int padding = position == r->total ? r->padding : 0;
  // Compares by subtraction, since the sum itself might no longer fit into off_t.
  if (position > std::numeric_limits<off_t>::max() - r->recordStart - padding) {
    std::printf("skipReaderBytes: fseeko can't seek to %" PRIu64 ". off_t too small.\n", r->recordStart + position);
    return LIME_ERR_SEEK;
  }
  const int status = limeReposition(r->file, r->recordStart + position + padding);
  // A failed seek leaves read alone. The field left isn't adjusted here; reads are limited by
  // total less read.
  if (status == LIME_SUCCESS) r->read = position;
  return status;
}

int limeReaderNextRecord(LimeReader* r)
{
  if (!r) {
    std::printf("%s LIME_ERR_PARAM\n", __func__);
    return LIME_ERR_PARAM;
  }
  // The first header is read where the file stands. Later calls first pass the rest of the open
  // record, however much of it was read.
  int status = r->started ? moveTo(r, r->total) : LIME_SUCCESS;
  if (status == LIME_SUCCESS) status = readHeader(r);
  // When readHeader fails, the fields still describe the last record though its header is gone, so
  // another call tries again at the same place.
  if (status != LIME_SUCCESS) {
    if (status != LIME_EOF) std::printf(r->started ? "%s returns %d\n" : "%s returning %d\n", __func__, status);
    return status;
  }
  r->started = true;
  r->isLast = r->header->ME;
  r->total = r->left = r->header->length;
  r->read = 0;
  // Taken after the header was read, so it points at the first byte of data.
  r->recordStart = ftello(r->file);
  r->padding = lime_padding(r->total);
  return LIME_SUCCESS;
}

int limeReaderReadData(void* buf, std::uint64_t* n, LimeReader* r)
{
  if (!r) return LIME_ERR_PARAM;
  // Comes before the test of *n, so an empty record gives LIME_EOR at once. *n keeps its old value
  // here: callers must look at the status first.
  if (r->read == r->total) return LIME_EOR;
  if (*n == 0) return LIME_SUCCESS;
  // Keeps the read within the record: with 8 of 10 bytes read, a request for 5 gets 2 and
  // succeeds, and *n tells so.
  const std::uint64_t wanted = std::min(*n, r->total - r->read);
  if (wanted > std::numeric_limits<std::uint32_t>::max()) {
    std::printf("limeReaderReadData Can't read %" PRIu64 " bytes\n", wanted);
    *n = 0;
    return LIME_ERR_READ;
  }
  *n = std::fread(buf, 1, wanted, r->file);
  // Counts what really arrived, so the position stays right after a short read too.
  r->left -= *n;
  r->read += *n;
  return *n == wanted ? LIME_SUCCESS : LIME_ERR_READ;
}

// Moves past data and padding but keeps the header, so the accessors still answer for the closed
// record.
int limeReaderCloseRecord(LimeReader* r) { return r ? moveTo(r, r->total) : int(LIME_ERR_PARAM); }

int limeReaderSeek(LimeReader* r, std::int64_t offset, int whence)
{
  if (!r) return LIME_ERR_PARAM;
  if (whence != 0 && whence != 1) {
    std::fprintf(stderr, "limeReaderSeek code %x not implemented yet\n", whence);
    return LIME_ERR_SEEK;
  }
  // Counts from the start of the data for whence 0 and from the present position for 1: at 8, an
  // offset of -3 leads to 5.
  const std::int64_t position = offset + (whence == 1 ? std::int64_t(r->read) : 0);
  return position < 0 ? int(LIME_ERR_SEEK) : moveTo(r, position);
}

int limeReaderSetState(LimeReader* r, const LimeReaderState* copy)
{
  // Copies the position fields only; r keeps its own file and header, so the accessors don't
  // follow the copied state.
  static_cast<LimeReaderState&>(*r) = *copy;
  return limeReposition(r->file, r->recordStart + r->read);
}

int limeSetReaderPointer(LimeReader* r, std::int64_t position)
{
  if (!r || fseeko(r->file, position, SEEK_SET) != 0) return LIME_ERR_SEEK;
  // Forgets the open record, so that limeReaderNextRecord reads a header right at position instead
  // of moving on from the old record.
  static_cast<LimeReaderState&>(*r) = {};
  dropHeader(r);
  return LIME_SUCCESS;
}

// Once a record has been read this is where the next one starts, not where the file stands: data
// from 144 with 13 bytes and 3 of padding give 160. Such a value suits limeSetReaderPointer.
std::int64_t limeGetReaderPointer(LimeReader* r)
{
  return r->started ? std::int64_t(r->recordStart + r->total + r->padding) : std::int64_t(ftello(r->file));
}

// -1 stands for no header, as 0 is a valid flag.
int limeReaderMBFlag(const LimeReader* r) { return r && r->header ? r->header->MB : -1; }
int limeReaderMEFlag(const LimeReader* r) { return r && r->header ? r->header->ME : -1; }
const char* limeReaderType(const LimeReader* r) { return r && r->header ? r->header->type.c_str() : nullptr; }
// 0 may mean an empty record or no header at all.
std::uint64_t limeReaderBytes(const LimeReader* r) { return r && r->header ? r->header->length : 0; }
std::size_t limeReaderPadBytes(const LimeReader* r) { return r && r->header ? r->padding : 0; }
