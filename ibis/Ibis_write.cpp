// Writing a lattice file: the message about the file, then one message for each field.
#include "DML_route.h"
#include "Ibis_files.h"

#include <cinttypes>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <utility>

// Indexed by out->volfmt, so the order must follow the values of the volume formats.
static const char* const formatName[] = {"singlefile", "multifile", "partfile"};

// Opening and closing

Ibis_Writer* Ibis_generic_open_write(const char* filename, int volfmt, const Ibis_Layout* layout,
                                     const Ibis_Oflag* oflag, int (*io_node)(int), int (*master_io_node)())
{
  auto out = std::make_unique<Ibis_Writer>();
  if (!layout) {
    std::printf("%s(%d): can't malloc dml_layout\n", __func__, 0);
    return nullptr;
  }
  out->filename = filename;
  out->layout = Ibis_copy_layout(layout, io_node, master_io_node());
  // One node needs no volumes: asked for multifile, it writes "lat" and not "lat.vol0000".
  out->volfmt = layout->number_of_nodes == 1 ? int(Ibis_SINGLEFILE) : volfmt;
  // Without oflag the writer keeps its own defaults for serpar and the ILDG settings, and the mode
  // is 1.
  if (oflag) {
    out->serpar = oflag->serpar;
    Ibis_reset_writer_ILDG_flags(out.get(), oflag);
  }
  const int node = layout->this_node;
  const int mode = oflag ? oflag->mode : 1;
  const bool appends = mode == 2; // such a stream writes at the file's end, wherever a node has placed it
  // Parallel output is for one file that the nodes share, so with a file for each I/O node it
  // falls back to serial. This must come before the site list and the choice of I/O node, which
  // both depend on serpar.
  if ((out->volfmt != Ibis_SINGLEFILE || appends) && out->serpar == Ibis_PARALLEL) {
    out->serpar = Ibis_SERIAL;
    if (Ibis_verbosity() > 2) std::printf("%s(%d): changed mode from Ibis_PARALLEL to Ibis_SERIAL \n", __func__, node);
  }

  int status = Ibis_SUCCESS;
  out->sites.reset(Ibis_create_sitelist(&out->layout, out->volfmt, out->serpar));
  if (!out->sites) {
    std::printf("%s(%d): error creating sitelist\n", __func__, node);
    status = Ibis_ERR_BAD_SITELIST;
  } else if (DML_my_ionode(out->volfmt, out->serpar, &out->layout) == node) {
    // Only a node that is its own I/O node opens a file. On the others out->file stays null, which
    // Ibis_write_sitelist and Ibis_open_write_field take as the sign that there is no file to
    // write.
    char* name = Ibis_filename_edit(filename, out->volfmt, node);
    if (name) out->file = LRL_open_write_file(name, mode);
    std::free(name);
    if (!out->file) {
      std::printf("%s(%d): failed to open file for writing\n", __func__, node);
      status = Ibis_ERR_OPEN_WRITE;
    }
  }
  // In parallel I/O this also keeps the header from being written before the last node has emptied the file.
  if (Ibis_share_status(out.get(), status) != Ibis_SUCCESS) return nullptr;

  if (Ibis_verbosity() > 1 && out->isMaster())
    std::printf("%s(%d): Opened %s for writing in %s format\n", __func__, node, filename, formatName[out->volfmt]);
  if (Ibis_verbosity() > 3) {
    std::printf("%s(%d): sitelist structure created \n", __func__, node);
    std::printf("%s(%d): I/O for %zu sites \n", __func__, node, out->sites->number_of_io_sites);
  }
  return out.release();
}

Ibis_Writer* Ibis_open_write(const Ibis_String* xml_file, const char* filename, int volfmt, const Ibis_Layout* layout,
                             const Ibis_Oflag* oflag)
{
  std::unique_ptr<Ibis_Writer> out(
      Ibis_generic_open_write(filename, volfmt, layout, oflag, DML_io_node, DML_master_io_node));
  // Opening and header each share their status, so a failure on one node gives null on all.
  if (!out || Ibis_write_file_header(out.get(), xml_file) != Ibis_SUCCESS) return nullptr;
  return out.release();
}

// Takes over the writer and frees it whatever the status, but only after the status is shared,
// which still uses it. Null returns success at once, without joining the other nodes.
int Ibis_close_write(Ibis_Writer* out)
{
  if (!out) return Ibis_SUCCESS;
  const std::unique_ptr<Ibis_Writer> closing(out);
  const int status = LRL_close_write_file(std::exchange(out->file, nullptr));
  return Ibis_share_status(out, status == LRL_SUCCESS ? Ibis_SUCCESS : Ibis_ERR_CLOSE);
}

// Copies the name, so the caller keeps his own. The flags hold until the next call, except that
// Ibis_write_record_info may switch ildgstyle off.
void Ibis_reset_writer_ILDG_flags(Ibis_Writer* out, const Ibis_Oflag* oflag)
{
  out->ildgstyle = oflag->ildgstyle != 0;
  out->ildgLFN = oflag->ildgLFN ? *oflag->ildgLFN : Ibis_String();
}

// Covers the whole field once Ibis_write_record_data has combined the sums of the nodes.
std::uint32_t Ibis_get_writer_last_checksuma(const Ibis_Writer* out) { return out->last_checksum.suma; }
std::uint32_t Ibis_get_writer_last_checksumb(const Ibis_Writer* out) { return out->last_checksum.sumb; }

// The message about the file

static int writePrivateFileXML(Ibis_Writer* out)
{
  const DML_Layout& layout = out->layout;
  // Takes out->volfmt and not the format asked for, because opening may have changed it to a
  // single file.
  const std::unique_ptr<Ibis_FileInfo> info(Ibis_create_file_info(layout.latdim, layout.latsize.data(), out->volfmt));
  if (!info) {
    std::printf("Ibis_write_file_header(%d): Can't create file info structure\n", layout.this_node);
    return Ibis_ERR_FILE_INFO;
  }
  Ibis_String xml;
  if (Ibis_encode_file_info(&xml, info.get()) != Ibis_SUCCESS ||
      Ibis_write_string(out, 1, 0, &xml, "plover-private-file-xml") != Ibis_SUCCESS) {
    std::printf("Ibis_write_file_header(%d): error writing private file XML\n", layout.this_node);
    return Ibis_ERR_FILE_XML;
  }
  if (Ibis_verbosity() > 3)
    std::printf("Ibis_write_file_header(%d): private file XML = %s\n", layout.this_node, Ibis_string_ptr(&xml));
  return Ibis_SUCCESS;
}

// The records in the master's file form one message: private XML (1, 0), site list (0, 0) unless
// it is a single file, user XML (0, 1), the numbers being MB and ME. A failure does not return
// early: the remaining steps are skipped and every node reaches the sharing at the end.
int Ibis_write_file_header(Ibis_Writer* out, const Ibis_String* xml_file)
{
  const int node = out->layout.this_node;
  const bool master = out->isMaster();
  int status = master ? writePrivateFileXML(out) : int(Ibis_SUCCESS);
  // On the other nodes the site list is a message by itself.
  if (status == Ibis_SUCCESS && Ibis_write_sitelist(out, !master, !master, "plover-sitelist") != Ibis_SUCCESS) {
    std::printf("%s(%d): error writing the site list\n", __func__, node);
    status = Ibis_ERR_BAD_SITELIST;
  }
  if (status == Ibis_SUCCESS && master) {
    if (Ibis_write_string(out, 0, 1, xml_file, "plover-file-xml") != Ibis_SUCCESS) {
      std::printf("%s(%d): error writing the user file XML\n", __func__, node);
      status = Ibis_ERR_FILE_INFO;
    } else if (Ibis_verbosity() > 3) {
      std::printf("%s(%d): wrote user file XML  = \"%s\"\n", __func__, node, Ibis_string_ptr(xml_file));
    }
  }
  return Ibis_share_status(out, status);
}

// The message about a field

int Ibis_write(Ibis_Writer* out, Ibis_RecordInfo* info, const Ibis_String* xml_record, DML_Get get,
               std::size_t datum_size, int word_size, void* arg)
{
  // The nodes have to agree on this status: writing the checksum is collective, and a node that
  // stayed away would leave the others waiting.
  const int status = Ibis_generic_write(out, info, xml_record, get, datum_size, word_size, arg);
  return status == Ibis_SUCCESS ? Ibis_write_checksum(out, info) : status;
}

// Writes the field without its checksum. The master's message stays open, as only the record
// written by Ibis_write_checksum has ME set there, so that call has to follow.
int Ibis_generic_write(Ibis_Writer* out, Ibis_RecordInfo* info, const Ibis_String* xml_record, DML_Get get,
                       std::size_t datum_size, int word_size, void* arg)
{
  const int status = Ibis_write_record_info(out, info, xml_record, datum_size);
  return status == Ibis_SUCCESS ? Ibis_write_record_data(out, info, get, datum_size, word_size, arg) : status;
}

// The bits of a real number in an ILDG configuration, 0 for other fields.
static int ildgPrecision(const Ibis_RecordInfo* info, int latdim)
{
  const std::string_view datatype = Ibis_get_datatype(info);
  // An ILDG configuration has four matrices a site on a lattice of four dimensions. The datatype
  // must match to the letter; these are the names that readPrivateRecordXML gives to fields of
  // format 2.
  if (Ibis_get_datacount(info) != 4 || latdim != 4) return 0;
  return datatype == "Wren_F3_ColorMatrix" ? 32 : datatype == "Wren_D3_ColorMatrix" ? 64 : 0;
}

// Runs on the master and writes in the order that Ibis_read_record_info expects: private XML, user
// XML, ildg-format, ildg-data-lfn. The first record opens the message and none here ends it, since
// data and checksum follow.
static int writeRecordXML(Ibis_Writer* out, Ibis_RecordInfo* info, const Ibis_String* xml_record, int precision)
{
  const char* name = "Ibis_write_record_info";
  const int node = out->layout.this_node;

  Ibis_String xml;
  int status = Ibis_encode_record_info(&xml, info);
  if (status == Ibis_SUCCESS) status = Ibis_write_string(out, 1, 0, &xml, "plover-private-record-xml");
  if (status != Ibis_SUCCESS) {
    std::printf("%s(%d): Error writing private record XML\n", name, node);
    return status;
  }
  if (Ibis_verbosity() > 2) std::printf("%s(%d): private record XML = \"%s\"\n", name, node, Ibis_string_ptr(&xml));

  status = Ibis_write_string(out, 0, 0, xml_record, "plover-record-xml");
  if (status == Ibis_SUCCESS && Ibis_verbosity() > 3)
    std::printf("%s(%d): user record XML = \"%s\"\n", name, node, Ibis_string_ptr(xml_record));
  if (status == Ibis_SUCCESS && out->ildgstyle) {
    // Here precision is 32 or 64 and latsize has four entries, because Ibis_write_record_info has
    // switched ildgstyle off for other fields.
    const std::unique_ptr<Ibis_ILDGFormatInfo> ildg(
        Ibis_create_ildg_format_info(precision, out->layout.latsize.data()));
    status = ildg ? Ibis_encode_ILDG_format_info(&xml, ildg.get()) : int(Ibis_ERR_ALLOC);
    if (status == Ibis_SUCCESS) status = Ibis_write_string(out, 0, 0, &xml, "ildg-format");
  }
  if (status != Ibis_SUCCESS) {
    std::printf("%s(%d): Error writing user record XML\n", name, node);
    return status;
  }

  // The name is optional. Length 0 means none; a name set to "" has length 1 and still gets a
  // record of one zero byte.
  if (!out->ildgstyle || Ibis_string_length(&out->ildgLFN) == 0) return Ibis_SUCCESS;
  status = Ibis_write_string(out, 0, 0, &out->ildgLFN, "ildg-data-lfn");
  if (status != Ibis_SUCCESS)
    std::printf("%s(%d): Error writing ILDG LFN record\n", name, node);
  else if (Ibis_verbosity() > 2)
    std::printf("%s(%d): LFN = \"%s\"\n", name, node, Ibis_string_ptr(&out->ildgLFN));
  return status;
}

int Ibis_write_record_info(Ibis_Writer* out, Ibis_RecordInfo* info, const Ibis_String* xml_record,
                           std::size_t datum_size)
{
  const int node = out->layout.this_node;
  const int typesize = Ibis_get_typesize(info), datacount = Ibis_get_datacount(info);
  // Returns without sharing a status, so all nodes must pass the same sizes, or the others would
  // wait in Ibis_share_status below. A type size of 144 with a count of 4 needs a datum_size of
  // 576.
  if (datum_size == 0 || datum_size != std::size_t(typesize) * datacount) {
    std::printf("%s(%d): bytes per site mismatch %zu != %d * %d\n", __func__, node, datum_size, typesize, datacount);
    return Ibis_ERR_BAD_WRITE_BYTES;
  }
  const int precision = ildgPrecision(info, out->layout.latdim);
  // The change also holds for later fields, until Ibis_reset_writer_ILDG_flags sets the style
  // again.
  if (out->ildgstyle && precision == 0) {
    out->ildgstyle = false; // on every node: they name their data records alike
    if (Ibis_verbosity() > 0 && out->isMaster())
      std::printf("%s(%d): ILDG format not supported for datatype %s and datacount %d and dimension %d.  ILDG format "
                  "cancelled.\n",
                  __func__, node, Ibis_get_datatype(info), datacount, out->layout.latdim);
  }
  return Ibis_share_status(out->isMaster() ? writeRecordXML(out, info, xml_record, precision) : int(Ibis_SUCCESS));
}

int Ibis_write_record_data(Ibis_Writer* out, const Ibis_RecordInfo* info, DML_Get get, std::size_t datum_size,
                           int word_size, void* arg)
{
  const int node = out->layout.this_node, globaldata = Ibis_get_globaldata(info);
  std::uint64_t nbytes = 0;
  // Cleared, so that nothing of the field before stays in the sums.
  out->last_checksum = {};
  const int status = Ibis_write_field(out, globaldata, get, Ibis_get_datacount(info), datum_size, word_size, arg,
                                      &out->last_checksum, &nbytes);
  if (status != Ibis_SUCCESS) {
    std::printf("%s(%d): Error writing field data\n", __func__, node);
    return status;
  }
  // Until here each node has only its own part of the checksum and of the byte count. The total is
  // the same on all, so they return one status without sharing it.
  DML_checksum_combine(&out->last_checksum);
  DML_sum_uint64_t(&nbytes);
  // With 576 bytes a site, a 4 * 4 * 4 * 8 lattice must give 512 * 576 = 294912 bytes.
  const std::uint64_t expected = datum_size * (globaldata == Ibis_GLOBAL ? 1 : out->layout.volume);
  if (nbytes == expected) return Ibis_SUCCESS;
  std::printf("%s(%d): bytes written %" PRIu64 " != expected rec_size %" PRIu64 "\n", __func__, node, nbytes, expected);
  return Ibis_ERR_BAD_WRITE_BYTES;
}

// Ends the master's message with the plover-checksum record. Has to come after
// Ibis_write_record_data, which leaves the combined sums in out->last_checksum.
int Ibis_write_checksum(Ibis_Writer* out, const Ibis_RecordInfo* info)
{
  // The other nodes write nothing but still join once, to match the master's sharing at the end.
  if (!out->isMaster()) return Ibis_share_status(Ibis_SUCCESS);
  const int node = out->layout.this_node;
  const DML_Checksum& sum = out->last_checksum;
  const std::unique_ptr<Ibis_ChecksumInfo> checksum(Ibis_create_checksum_info(sum.suma, sum.sumb));
  Ibis_String xml;
  int status = checksum ? Ibis_encode_checksum_info(&xml, checksum.get()) : int(Ibis_ERR_ALLOC);
  if (status == Ibis_SUCCESS) status = Ibis_write_string(out, 0, 1, &xml, "plover-checksum");
  if (status != Ibis_SUCCESS) std::printf("%s(%d): Error writing checksum\n", __func__, node);
  if (Ibis_verbosity() > 2) {
    std::printf("%s(%d): Wrote field. datatype %s globaltype %d \n              precision %s colors %d spins %d count "
                "%d\n",
                __func__, node, Ibis_get_datatype(info), Ibis_get_globaldata(info), Ibis_get_precision(info),
                Ibis_get_colors(info), Ibis_get_spins(info), Ibis_get_datacount(info));
    std::printf("%s(%d): checksums %0x %0x\n", __func__, node, sum.suma, sum.sumb);
  }
  return Ibis_share_status(status);
}

// The data record

int Ibis_open_write_field(Ibis_Writer* out, int globaldata, std::size_t datum_size)
{
  const bool master = out->isMaster(), global = globaldata == Ibis_GLOBAL;
  const bool parallel = out->serpar == Ibis_PARALLEL && !global;
  // The record's size has to be known when it is opened: one datum for a global value, the whole
  // volume in parallel output, else the sites of this file.
  const std::uint64_t sites = global ? 1 : parallel ? out->layout.volume : out->sites->number_of_io_sites;
  const char* type = out->ildgstyle ? "ildg-binary-data" : "plover-binary-data";

  // Stays true on a node that opens nothing, so it does not report a failure.
  bool opened = true;
  if (master || (out->file && !parallel && !global)) {
    // The other nodes' files hold nothing else of this field: there the record is a message by itself.
    out->record = LRL_open_write_record(out->file, !master, !master, datum_size * sites, type);
    opened = out->record != nullptr;
  } else if (parallel) {
    // In parallel output the master alone writes the record's header. The other nodes get a writer
    // without one, and DML_synchronize_out then gives it the state of the master's record.
    out->record = LRL_create_record_writer(out->file);
    opened = out->record != nullptr;
  }
  const int status = Ibis_share_status(opened ? Ibis_SUCCESS : Ibis_ERR_OPEN_WRITE);
  if (status == Ibis_SUCCESS && parallel) DML_synchronize_out(out->record, &out->layout);
  return status;
}

// Returns this node's byte count, not a status; Ibis_write_record_data finds a short write from
// the total.
std::uint64_t Ibis_write_field_data(Ibis_Writer* out, int globaldata, DML_Get get, int count, std::size_t datum_size,
                                    int word_size, void* arg, DML_Checksum* checksum)
{
  if (globaldata == Ibis_GLOBAL)
    return DML_global_out(out->record, get, count, datum_size, word_size, arg, &out->layout, out->volfmt, checksum);
  return DML_partition_out(out->record, get, count, datum_size, word_size, arg, &out->layout, out->sites.get(),
                           out->volfmt, out->serpar, checksum);
}

// Starts writing single sites: Ibis_seek_write_field_datum follows for each site, then
// Ibis_close_write_field, which also closes the record when site_data could not be made.
int Ibis_init_write_field(Ibis_Writer* out, std::size_t datum_size, DML_Checksum* checksum)
{
  if (const int status = Ibis_open_write_field(out, Ibis_FIELD, datum_size)) return status;
  out->site_data = DML_partition_open_out(out->record, datum_size, DML_max_buf_sites(datum_size, 1), &out->layout,
                                          out->sites.get(), out->volfmt, out->serpar, checksum);
  return out->site_data ? Ibis_SUCCESS : Ibis_ERR_ALLOC;
}

// The result is this node's own; it is not shared with the others here.
int Ibis_seek_write_field_datum(Ibis_Writer* out, DML_SiteRank rank, DML_Get get, int count, std::size_t datum_size,
                                int word_size, void* arg)
{
  const int failed =
      DML_partition_sitedata_out(out->site_data, get, rank, count, datum_size, word_size, arg, &out->layout);
  return failed ? Ibis_ERR_BAD_WRITE_BYTES : Ibis_SUCCESS;
}

// Collective, also on nodes that hold no record. site_data is closed before the record it was
// opened on. Without site_data *nbytes is left alone, so Ibis_write_field keeps the count it has
// just stored.
int Ibis_close_write_field(Ibis_Writer* out, std::uint64_t* nbytes)
{
  if (out->site_data) *nbytes = DML_partition_close_out(std::exchange(out->site_data, nullptr));
  LRL_RecordWriter* record = std::exchange(out->record, nullptr);
  const bool closed = !record || LRL_close_write_record(record) == LRL_SUCCESS;
  return Ibis_share_status(closed ? Ibis_SUCCESS : Ibis_ERR_BAD_WRITE_BYTES);
}

int Ibis_write_field(Ibis_Writer* out, int globaldata, DML_Get get, int count, std::size_t datum_size, int word_size,
                     void* arg, DML_Checksum* checksum, std::uint64_t* nbytes)
{
  // A failed opening returns before *nbytes is set, so the caller's value stays.
  if (const int status = Ibis_open_write_field(out, globaldata, datum_size)) return status;
  *nbytes = Ibis_write_field_data(out, globaldata, get, count, datum_size, word_size, arg, checksum);
  return Ibis_close_write_field(out, nbytes);
}
