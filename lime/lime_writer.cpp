// Writing LIME files: a record's header, its data in any order, and the padding that ends it.
#include "lime_disk.h"

#include <algorithm>
#include <cinttypes>
#include <cstring>
#include <limits>
#include <new>

// The caller owns the result and frees it with limeDestroyHeader; it is null when memory is short.
LimeRecordHeader* limeCreateHeader(int MB, int ME, const char* type, std::uint64_t length)
{
  return new (std::nothrow) LimeRecordHeader{1, MB, ME, type, length};
}

void limeDestroyHeader(LimeRecordHeader* header) { delete header; }

LimeWriter* limeCreateWriter(std::FILE* file) { return new (std::nothrow) LimeWriter{{}, file}; }

// Neither closes an open record nor the file: both are left to the caller.
int limeDestroyWriter(LimeWriter* w)
{
  delete w;
  return LIME_SUCCESS;
}

int limeWriteRecordHeader(const LimeRecordHeader* header, LimeWriter* w)
{
  if (!w || !header) return LIME_ERR_PARAM;
  if (!w->headerExpected) return LIME_ERR_RECORD_OPEN;
  // Applies only if the last record didn't begin a message: then this one must begin one exactly
  // when the last one ended one. The initial lastMB of 1 lets any first header pass.
  if (w->lastMB != 1 && w->lastME != header->MB) return LIME_ERR_MBME;

  // Zeroed as a whole, because the copy of the type adds no zeros after it. A type longer than 128
  // characters is cut.
  LimeDiskHeader disk{};
  disk.magic = big_endian_long(limeMagic);
  disk.version = big_endian_short(header->version);
  disk.flags = (header->MB ? limeMB : 0) | (header->ME ? limeME : 0);
  disk.length = big_endian_long_long(header->length);
  header->type.copy(disk.type, sizeof disk.type);
  const bool complete = std::fwrite(&disk, 8, 18, w->file) == 18;

  w->total = w->left = header->length;
  w->lastMB = header->MB;
  w->lastME = header->ME;
  w->written = 0;
  // Taken behind the header, so that positions in the data count from 0.
  w->recordStart = ftello(w->file);
  w->padding = lime_padding(header->length);
  w->headerExpected = false;
  return complete ? LIME_SUCCESS : LIME_ERR_WRITE;
}

int limeWriteRecordData(const void* buf, std::uint64_t* n, LimeWriter* w)
{
  // Data need an open record, so a header must come first, also after a record that closed itself.
  if (!w || w->headerExpected) {
    *n = 0;
    return LIME_ERR_PARAM;
  }
  if (*n != 0) {
    // Bytes beyond the record's room are dropped without an error; *n returns how many were
    // written.
    const std::uint64_t wanted = std::min(*n, w->total - w->written);
    if (wanted > std::numeric_limits<std::uint32_t>::max()) {
      std::printf("limeWriteRecordData: Can't write %" PRIu64 " bytes\n", wanted);
      *n = 0;
      return LIME_ERR_WRITE;
    }
    *n = std::fwrite(buf, 1, wanted, w->file);
    w->left -= *n;
    w->written += *n;
    if (*n != wanted) return LIME_ERR_WRITE;
  }
  // Depends on the bytes written, not on the position: in a record of 8, writing 4 at position 4
  // leaves it open, and 4 more at 0 close it. A call with *n of 0 closes an empty record.
  if (w->left == 0) limeWriterCloseRecord(w); // a failure leaves the record open for the caller's own close
  return LIME_SUCCESS;
}

static int moveTo(LimeWriter* w, std::uint64_t position)
{
  // Saves the seek when data are written one after another. Unlike the reader's moveTo, this one
  // never passes the padding, which is still to be written.
  if (position == w->written) return LIME_SUCCESS;
  if (position > w->total) {
    std::printf("Seeking past end of data\n");
    std::fflush(stdout);
    position = w->total;
  }
  if (position > std::numeric_limits<off_t>::max() - w->recordStart) {
    std::printf("skipWriterBytes: Can't seek to %" PRIu64 ". off_t type too small\n", w->recordStart + position);
    return LIME_ERR_SEEK;
  }
  const int status = limeReposition(w->file, w->recordStart + position);
  if (status == LIME_SUCCESS) w->written = position;
  return status;
}

int limeWriterCloseRecord(LimeWriter* w)
{
  if (!w) return LIME_ERR_PARAM;
  // Nothing is open, so this only places the file behind the last record's padding, where the next
  // header belongs.
  if (w->headerExpected) return limeReposition(w->file, w->recordStart + w->total + w->padding);

  // The last write may have ended elsewhere in the record, and the padding must follow the data.
  // If the move fails, the record stays open.
  if (const int status = moveTo(w, w->total)) return status;
  const char zeros[8] = {};
  // Padding is at most 7 bytes, so eight zeros suffice; with none, 0 equals 0 and the close goes
  // on.
  if (std::fwrite(zeros, 1, w->padding, w->file) != std::size_t(w->padding)) return LIME_ERR_WRITE;
  w->headerExpected = true;
  if (w->lastME == 1) w->messageComplete = true;
  return LIME_SUCCESS;
}

int limeWriterSeek(LimeWriter* w, std::int64_t offset, int whence)
{
  if (!w) return LIME_ERR_PARAM;
  if (whence != 0 && whence != 1) {
    std::fprintf(stderr, "limeWriterSeek code %x not implemented yet\n", whence);
    return LIME_ERR_WRITE;
  }
  // A negative position is refused, while one past the end is moved back to the end by moveTo.
  const std::int64_t position = offset + (whence == 1 ? std::int64_t(w->written) : 0);
  return position < 0 ? int(LIME_ERR_SEEK) : moveTo(w, position);
}

int limeWriterSetState(LimeWriter* w, const LimeWriterState* copy)
{
  // Takes over the position fields but keeps w's own file, so a process can go on in a record
  // whose header another one wrote.
  static_cast<LimeWriterState&>(*w) = *copy;
  return limeReposition(w->file, w->recordStart + w->written);
}
