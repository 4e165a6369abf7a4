// Records that hold a text or a site list, and the names of a volume's files.
#include "DML_route.h"
#include "Ibis_files.h"

#include "skua.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>
#include <cstdlib>
#include <cstring>

// The caller frees the result, which is null when memory is short. "lat" on node 7 becomes
// "lat.vol0007"; a node above 9999 just takes more digits. The 16 extra bytes hold .vol, the
// longest int of 11 characters and the ending zero.
char* Ibis_filename_edit(const char* filename, int volfmt, int node)
{
  const std::size_t room = std::strlen(filename) + 16;
  auto* name = static_cast<char*>(std::malloc(room));
  if (!name)
    std::printf("Ibis_filename_edit: Can't malloc newfilename\n");
  else if (volfmt == Ibis_SINGLEFILE)
    std::strcpy(name, filename);
  else
    std::snprintf(name, room, "%s.vol%04d", filename, node);
  return name;
}

// Serves readers and writers, which name these fields alike. Only multifile and partfile have a
// file name that depends on the node, so in other formats nothing is said.
template <class File> static void nameVolume(const File* file, const char* failure)
{
  if (file->volfmt != Ibis_MULTIFILE && file->volfmt != Ibis_PARTFILE) return;
  char* name = Ibis_filename_edit(file->filename.c_str(), file->volfmt, file->layout.this_node);
  if (name) Skua_error("%s %s", failure, name);
  std::free(name);
}
void Ibis_name_volume(const Ibis_Reader* in) { nameVolume(in, "cannot read volume"); }
void Ibis_name_volume(const Ibis_Writer* out) { nameVolume(out, "cannot write volume"); }

DML_Layout Ibis_copy_layout(const Ibis_Layout* layout, int (*io_node)(int), int master_io_node)
{
  DML_Layout copy;
  copy.node_number = layout->node_number;
  copy.node_index = layout->node_index;
  copy.get_coords = layout->get_coords;
  copy.num_sites = layout->num_sites;
  // The caller's array is copied, so it need not outlive this call.
  copy.latsize.assign(layout->latsize, layout->latsize + layout->latdim);
  copy.latdim = layout->latdim;
  copy.volume = layout->volume;
  copy.sites_on_node = layout->sites_on_node;
  copy.this_node = layout->this_node;
  copy.number_of_nodes = layout->number_of_nodes;
  copy.ionode = io_node;
  copy.master_io_node = master_io_node;
  return copy;
}

// Texts

void Ibis_broadcast_string(Ibis_String* string, const DML_Layout* layout)
{
  // The length counts the ending zero, 4 for "abc". The other nodes make room for it before the
  // bytes arrive; with length 0 there is no second broadcast, because the pointer is null.
  std::uint64_t length = Ibis_string_length(string);
  DML_broadcast_bytes(&length, sizeof length, layout->this_node, layout->master_io_node);
  Ibis_string_realloc(string, length);
  if (length) DML_broadcast_bytes(Ibis_string_ptr(string), length, layout->this_node, layout->master_io_node);
}

// MB and ME mark the first and the last record of a message. A string without text is written as
// one zero byte.
int Ibis_write_string(Ibis_Writer* out, int MB, int ME, const Ibis_String* string, const char* type)
{
  const int node = out->layout.this_node;
  const char* text = Ibis_string_ptr(string);
  if (!text) text = "";
  // Measured to the first zero, so zeros added by Ibis_string_realloc behind the text are not
  // written.
  const std::uint64_t size = std::strlen(text) + 1;
  LRL_RecordWriter* record = LRL_open_write_record(out->file, MB, ME, size, type);
  if (!record) return Ibis_ERR_OPEN_WRITE;
  const std::uint64_t bytes = LRL_write_bytes(record, text, size);
  if (Ibis_verbosity() > 3) std::printf("%s(%d): wrote %" PRIu64 " bytes\n", __func__, node, bytes);
  // Closed before the count is checked, so no return leaves the record open.
  const bool closed = LRL_close_write_record(record) == LRL_SUCCESS;
  if (bytes != size) {
    std::printf("%s(%d): bytes written %" PRIu64 " != planned rec_size %" PRIu64 "\n", __func__, node, bytes, size);
    return Ibis_ERR_BAD_WRITE_BYTES;
  }
  if (Ibis_verbosity() > 3) std::printf("%s(%d): closed string record\n", __func__, node);
  return closed ? Ibis_SUCCESS : Ibis_ERR_BAD_WRITE_BYTES;
}

// With no types wanted, takes the next record whatever its type.
LRL_RecordReader* Ibis_read_record_type(Ibis_Reader* in, const char** type, std::uint64_t* size, int* status)
{
  return Ibis_open_read_target_record(in, nullptr, 0, type, size, status);
}

LRL_RecordReader* Ibis_open_read_target_record(Ibis_Reader* in, const char* const types[], int count, const char** type,
                                               std::uint64_t* size, int* status)
{
  int found = LRL_SUCCESS;
  LRL_RecordReader* record = LRL_open_read_target_record(in->file, types, count, size, type, &found);
  *status = found == LRL_SUCCESS ? Ibis_SUCCESS : found == LRL_EOF ? Ibis_EOF : Ibis_ERR_OPEN_READ;
  return record;
}

// Takes over the record and closes it on every path. A size of 0 gives "", length 1, not an empty
// string.
int Ibis_read_string_data(Ibis_Reader* in, LRL_RecordReader* record, Ibis_String* string, std::uint64_t size)
{
  // In pieces: a damaged size then meets the end of the file before it meets the end of the memory.
  constexpr std::uint64_t piece = 1 << 26;
  std::uint64_t bytes = 0;
  Ibis_string_set(string, "");
  // A size of 150000000 is read as 67108864, 67108864 and 15782272 bytes.
  while (bytes < size) {
    const std::uint64_t wanted = std::min(piece, size - bytes);
    // One byte more than is read, and new bytes are zeros, so the text ends in a zero even if the
    // record does not. The text may move here, so its pointer is taken again afterwards.
    Ibis_string_realloc(string, bytes + wanted + 1);
    const std::uint64_t n = LRL_read_bytes(record, Ibis_string_ptr(string) + bytes, wanted);
    bytes += n;
    if (n != wanted) break;
  }
  // The record's own zero ends the text; where it has none the string's does.
  if (bytes && Ibis_string_ptr(string)[bytes - 1] == 0) Ibis_string_realloc(string, bytes);
  const int status = Ibis_close_read_record(record);
  if (bytes == size) return status;
  std::printf("%s(%d): bytes read %" PRIu64 " != expected rec_size %" PRIu64 "\n", __func__, in->layout.this_node,
              bytes, size);
  return Ibis_ERR_BAD_READ_BYTES;
}

int Ibis_read_string(Ibis_Reader* in, Ibis_String* string, const char** type)
{
  std::uint64_t size = 0;
  int status = Ibis_SUCCESS;
  LRL_RecordReader* record = Ibis_read_record_type(in, type, &size, &status);
  return record ? Ibis_read_string_data(in, record, string, size) : status;
}

int Ibis_close_read_record(LRL_RecordReader* record)
{
  return LRL_close_read_record(record) == LRL_SUCCESS ? Ibis_SUCCESS : Ibis_ERR_SKIP;
}

// Site lists

DML_SiteList* Ibis_create_sitelist(const DML_Layout* layout, int volfmt, int serpar)
{
  // Owned here until the release, so both failing returns free it; on success the caller owns it.
  std::unique_ptr<DML_SiteList> sites(DML_init_sitelist(volfmt, serpar, layout));
  if (!sites) {
    std::printf("%s(%d): Error creating the sitelist structure\n", __func__, layout->this_node);
    return nullptr;
  }
  // With discover_dims_mode set the list comes back unfilled.
  if (!layout->discover_dims_mode && DML_fill_sitelist(sites.get(), volfmt, serpar, layout) != 0) {
    std::printf("%s(%d): Error building the site list\n", __func__, layout->this_node);
    return nullptr;
  }
  return sites.release();
}

// Does nothing for a single file or on a node without a file, which counts as success.
int Ibis_write_sitelist(Ibis_Writer* out, int MB, int ME, const char* type)
{
  if (out->volfmt == Ibis_SINGLEFILE || !out->file) return Ibis_SUCCESS;
  const int node = out->layout.this_node;
  // A copy, because the byte order is turned in place and out->sites must keep its list for the
  // data.
  std::vector<DML_SiteRank> ranks = out->sites->list;
  const std::uint64_t size = ranks.size() * sizeof(DML_SiteRank);
  if (Ibis_verbosity() > 3 && out->isMaster())
    std::printf("%s(%d) allocating %" PRIu64 " for output sitelist\n", __func__, node, size);
  // The file holds the ranks big-endian, so rank 1 is stored as 00 00 00 01. Bytes are turned in
  // groups of four, so DML_SiteRank must stay four bytes wide.
  if (!DML_big_endian()) DML_byterevn32(reinterpret_cast<char*>(ranks.data()), size);

  LRL_RecordWriter* record = LRL_open_write_record(out->file, MB, ME, size, type);
  if (!record) return Ibis_ERR_OPEN_WRITE;
  const std::uint64_t bytes = LRL_write_bytes(record, ranks.data(), size);
  const bool closed = LRL_close_write_record(record) == LRL_SUCCESS;
  if (bytes != size || !closed) {
    std::printf("%s(%d): Error writing site list. Wrote %" PRIu64 " bytes expected %" PRIu64 "\n", __func__, node,
                bytes, size);
    return Ibis_ERR_BAD_WRITE_BYTES;
  }
  if (Ibis_verbosity() > 3) std::printf("%s(%d): wrote sitelist\n", __func__, node);
  return Ibis_SUCCESS;
}

int Ibis_read_sitelist(Ibis_Reader* in, const char** type)
{
  // Mirrors Ibis_write_sitelist: where that writes no list, none is looked for, and *type stays as
  // it was.
  if (in->volfmt == Ibis_SINGLEFILE || !in->file) return 0;
  return DML_read_sitelist(in->sites.get(), in->file, &in->layout, type);
}
