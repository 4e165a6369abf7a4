// Reading a field from an open lattice file: its XML, its data and its checksum, with one status for all nodes.
#include "DML_route.h"
#include "Ibis_files.h"

#include <cinttypes>
#include <cstdio>
#include <string_view>
#include <utility>

// A field's metadata: the master reads, every node gets all of it

static int readPrivateRecordXML(Ibis_Reader* in)
{
  // A file of format 2 has no private record XML, so the info is made up here. A 3 by 3 complex
  // matrix takes 18 reals, 72 bytes in single and 144 in double precision; four of them make a
  // site of 288 or 576 bytes.
  if (in->format == 2) {
    const bool single = in->ildg_precision == 32;
    const std::unique_ptr<Ibis_RecordInfo> info(
        Ibis_create_record_info(Ibis_FIELD, single ? "Wren_F3_ColorMatrix" : "Wren_D3_ColorMatrix", single ? "F" : "D",
                                3, 0, single ? 72 : 144, 4));
    if (!info) return Ibis_ERR_ALLOC;
    in->info = *info;
    return Ibis_SUCCESS;
  }
  const char* type;
  Ibis_String xml;
  const int status = Ibis_read_string(in, &xml, &type);
  // The end of the file passes through as Ibis_EOF, so a caller can tell it from a damaged record.
  if (status != Ibis_SUCCESS) return status;
  return Ibis_decode_record_info(&in->info, &xml) == 0 ? Ibis_SUCCESS : Ibis_ERR_PRIVATE_REC_INFO;
}

static int readUserRecordXML(Ibis_Reader* in)
{
  if (in->format == 2) {
    Ibis_string_set(&in->xml_record, "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<NonPloverRecord/>\n");
    return Ibis_SUCCESS;
  }
  const char* type;
  const int status = Ibis_read_string(in, &in->xml_record, &type);
  if (status != Ibis_SUCCESS)
    std::printf("Ibis_read_user_record_info(%d): Error reading user record XML\n", in->layout.this_node);
  return status;
}

// Looks whether an ILDG format and a logical file name come before the data, and goes back to what is neither.
static int Ibis_read_ILDG_LFN(Ibis_Reader* in)
{
  // Emptied first, so that an earlier field's name does not stay when this one has none.
  Ibis_string_set(&in->ildgLFN, nullptr);
  if (in->format == 2) return Ibis_SUCCESS;

  // Where reading goes on. It moves only past the two records looked for: a data record that
  // follows ildg-format directly is opened, closed and then found again, because the pointer goes
  // back to its start.
  std::int64_t next = LRL_get_reader_pointer(in->file);
  const char* type;
  std::uint64_t size = 0;
  int status = Ibis_SUCCESS;
  LRL_RecordReader* record = Ibis_read_record_type(in, &type, &size, &status);
  if (record && std::string_view(type) == "ildg-format") {
    in->ildgstyle = true;
    status = Ibis_close_read_record(record);
    if (status != Ibis_SUCCESS) return status;
    next = LRL_get_reader_pointer(in->file);
    record = Ibis_read_record_type(in, &type, &size, &status);
    if (record && std::string_view(type) == "ildg-data-lfn") {
      // Ibis_read_string_data closes the record even when it fails, so it is given away here and
      // not closed again below.
      status = Ibis_read_string_data(in, std::exchange(record, nullptr), &in->ildgLFN, size);
      if (status != Ibis_SUCCESS) {
        std::printf("%s(%d): Error reading ILDG LFN\n", __func__, in->layout.this_node);
        return status;
      }
      next = LRL_get_reader_pointer(in->file);
    }
  }
  if (record) Ibis_close_read_record(record);
  return LRL_set_reader_pointer(in->file, next) == LRL_SUCCESS ? Ibis_SUCCESS : Ibis_ERR_SET_POINTER;
}

// Reads only in state atField. In the other states the stored info and XML are handed out again
// without reading or communication, so a caller may ask twice about one field.
int Ibis_read_record_info(Ibis_Reader* in, Ibis_RecordInfo* info, Ibis_String* xml_record)
{
  if (in->state == Ibis_Reader::atField) {
    int status = Ibis_SUCCESS;
    if (in->isMaster()) {
      status = readPrivateRecordXML(in);
      if (status == Ibis_SUCCESS) status = readUserRecordXML(in);
      if (status == Ibis_SUCCESS) status = Ibis_read_ILDG_LFN(in);
    }
    // Shared before the broadcasts, so that no node waits there for a master that has returned.
    // With -11 on the master and 0 elsewhere, all return -11 and stay in atField.
    status = Ibis_share_status(in, status);
    if (status != Ibis_SUCCESS) return status;
    // Copied as it lies in memory, so Ibis_RecordInfo must not come to hold pointers, strings or
    // vectors.
    DML_broadcast_bytes(&in->info, sizeof in->info, in->layout.this_node, in->layout.master_io_node);
    DML_broadcast_bytes(&in->ildgstyle, sizeof in->ildgstyle, in->layout.this_node, in->layout.master_io_node);
    Ibis_broadcast_string(&in->xml_record, &in->layout);
    Ibis_broadcast_string(&in->ildgLFN, &in->layout);
    in->state = Ibis_Reader::atData;
  }
  *info = in->info;
  Ibis_string_copy(xml_record, &in->xml_record);
  return Ibis_SUCCESS;
}

// Its data and checksum

static void printField(const Ibis_Reader* in, const char* name, const char* what)
{
  const Ibis_RecordInfo* info = &in->info;
  std::printf("%s(%d): %s datatype %s globaltype %d \n                         precision %s colors %d spins %d count "
              "%d\n",
              name, in->layout.this_node, what, Ibis_get_datatype(info), Ibis_get_globaldata(info),
              Ibis_get_precision(info), Ibis_get_colors(info), Ibis_get_spins(info), Ibis_get_datacount(info));
}

// Goes from atData to atChecksum once the data is in, and ends in Ibis_read_checksum, which goes
// back to atField. The first two checks share no status, so all nodes must pass the same
// datum_size.
int Ibis_read_record_data(Ibis_Reader* in, DML_Put put, std::size_t datum_size, int word_size, void* arg)
{
  const int node = in->layout.this_node;
  const int typesize = Ibis_get_typesize(&in->info), datacount = Ibis_get_datacount(&in->info);
  const int globaldata = Ibis_get_globaldata(&in->info);
  if (in->state != Ibis_Reader::atData) {
    std::printf("%s(%d): Bad read state %d\n", __func__, node, in->state);
    return Ibis_ERR_READ_STATE;
  }
  // Zero is refused by itself, as it would match a record with a zero size or count. A refusal
  // leaves the state alone: after 144 for a record of 72 * 4 = 288 the caller can ask again with
  // 288.
  if (datum_size == 0 || datum_size != std::size_t(typesize) * datacount) {
    std::printf("%s(%d): requested byte count %zu disagrees with the record %d * %d\n", __func__, node, datum_size,
                typesize, datacount);
    if (in->isMaster()) printField(in, __func__, "Record header says \n                        ");
    return Ibis_ERR_BAD_READ_BYTES;
  }

  std::uint64_t nbytes = 0;
  in->last_checksum = {};
  const int status =
      Ibis_read_field(in, globaldata, put, datacount, datum_size, word_size, arg, &in->last_checksum, &nbytes);
  if (status != Ibis_SUCCESS) return status;
  // Set before the bytes are counted, so after a wrong count Ibis_read_checksum still has to run
  // before the next header can be read.
  in->state = Ibis_Reader::atChecksum;
  if (Ibis_verbosity() > 2 && in->isMaster()) printField(in, __func__, "Read field.");

  // nbytes is still this node's own count; after the sum below nobody could tell whose volume was
  // short.
  if (globaldata != Ibis_GLOBAL && in->file && nbytes != datum_size * in->sites->number_of_io_sites)
    Ibis_name_volume(in);
  DML_sum_uint64_t(&nbytes);
  DML_checksum_combine(&in->last_checksum);
  // With 288 bytes a site, a 4 * 4 * 4 * 4 lattice must give 256 * 288 = 73728 bytes over all
  // nodes, a global value only 288.
  const std::uint64_t expected = datum_size * (globaldata == Ibis_GLOBAL ? 1 : in->layout.volume);
  if (nbytes != expected) {
    std::printf("%s(%d): bytes read %" PRIu64 " != expected rec_size %" PRIu64 "\n", __func__, node, nbytes, expected);
    return Ibis_ERR_BAD_READ_BYTES;
  }
  return Ibis_read_checksum(in);
}

// Takes the next record of the master's file; one of another type is closed and counts as missing.
static int compareChecksum(Ibis_Reader* in)
{
  const char *name = "Ibis_read_checksum", *type = "";
  const int node = in->layout.this_node;
  std::uint64_t size = 0;
  int status = Ibis_SUCCESS;
  Ibis_String xml;
  Ibis_ChecksumInfo expected;
  LRL_RecordReader* record = Ibis_read_record_type(in, &type, &size, &status);
  if (record && std::string_view(type) != "plover-checksum") Ibis_close_read_record(std::exchange(record, nullptr));
  if (!record || Ibis_read_string_data(in, record, &xml, size) != Ibis_SUCCESS) {
    std::printf("%s(%d): Error reading checksum\n", name, node);
    Ibis_name_volume(in);
    return Ibis_ERR_CHECKSUM_INFO;
  }
  if (Ibis_decode_checksum_info(&expected, &xml) != 0) {
    std::printf("%s(%d): bad checksum record\n", name, node);
    return Ibis_ERR_CHECKSUM_INFO;
  }
  const std::unique_ptr<Ibis_ChecksumInfo> found(
      Ibis_create_checksum_info(in->last_checksum.suma, in->last_checksum.sumb));
  return found ? Ibis_compare_checksum_info(found.get(), &expected, "Ibis_read_record_data", node)
               : int(Ibis_ERR_ALLOC);
}

int Ibis_read_checksum(Ibis_Reader* in)
{
  if (in->state != Ibis_Reader::atChecksum) {
    std::printf("%s(%d): Bad read state %d\n", __func__, in->layout.this_node, in->state);
    return Ibis_ERR_READ_STATE;
  }
  // Moves on before comparing, so a mismatch does not keep the next field from being read.
  in->state = Ibis_Reader::atField;
  return Ibis_share_status(in->isMaster() && in->format == 1 ? compareChecksum(in) : int(Ibis_SUCCESS));
}

// The data record

int Ibis_open_read_field(Ibis_Reader* in, int globaldata, std::size_t datum_size)
{
  const bool global = globaldata == Ibis_GLOBAL, parallel = in->serpar == Ibis_PARALLEL && !global;
  // A global value is one datum. In parallel reading one record holds the whole volume, otherwise
  // each file holds its I/O node's sites: 256 sites of 288 bytes in four equal files make records
  // of 64 * 288 = 18432 bytes.
  const std::uint64_t sites = global ? 1 : parallel ? in->layout.volume : in->sites->number_of_io_sites;
  const char* const types[] = {"plover-binary-data", "ildg-binary-data"};
  const char* type;
  std::uint64_t size = 0;
  int status = Ibis_SUCCESS;
  if (in->isMaster() || (in->file && !global))
    in->record = Ibis_open_read_target_record(in, types, 2, &type, &size, &status);
  status = Ibis_share_status(in, status);

  if (status == Ibis_SUCCESS && parallel) {
    DML_synchronize_in(in->record, &in->layout);
    DML_broadcast_bytes(&size, sizeof size, in->layout.this_node, in->layout.master_io_node);
  }
  if (status == Ibis_SUCCESS) {
    if (in->record && size != datum_size * sites) {
      std::printf("%s(%d): rec_size mismatch: found %" PRIu64 " expected %" PRIu64 "\n", __func__, in->layout.this_node,
                  size, datum_size * sites);
      status = Ibis_ERR_BAD_READ_BYTES;
    }
    status = Ibis_share_status(in, status);
  }
  // A failure on one node closes the record on each node that opened one, so no record is left
  // open after a failed opening.
  if (status != Ibis_SUCCESS && in->record) LRL_close_read_record(std::exchange(in->record, nullptr));
  return status;
}

// Returns this node's byte count, not a status: a short read shows only when the caller compares
// the total.
std::uint64_t Ibis_read_field_data(Ibis_Reader* in, int globaldata, DML_Put put, int count, std::size_t datum_size,
                                   int word_size, void* arg, DML_Checksum* checksum)
{
  if (globaldata == Ibis_GLOBAL)
    return DML_global_in(in->record, put, count, datum_size, word_size, arg, &in->layout, in->volfmt,
                         in->layout.broadcast_globaldata, checksum);
  return DML_partition_in(in->record, put, count, datum_size, word_size, arg, &in->layout, in->sites.get(), in->volfmt,
                          in->serpar, checksum);
}

// Starts reading single sites: then comes Ibis_seek_read_field_datum for each site, and
// Ibis_close_read_field at the end. When site_data cannot be made the record stays open, and that
// last call closes it.
int Ibis_init_read_field(Ibis_Reader* in, std::size_t datum_size, DML_Checksum* checksum)
{
  if (const int status = Ibis_open_read_field(in, Ibis_FIELD, datum_size)) return status;
  in->site_data = DML_partition_open_in(in->record, datum_size, DML_max_buf_sites(datum_size, 1), &in->layout,
                                        in->sites.get(), in->volfmt, in->serpar, checksum);
  return in->site_data ? Ibis_SUCCESS : Ibis_ERR_ALLOC;
}

int Ibis_seek_read_field_datum(Ibis_Reader* in, DML_SiteRank rank, DML_Put put, int count, std::size_t datum_size,
                               int word_size, void* arg)
{
  const int failed =
      DML_partition_sitedata_in(in->site_data, put, rank, count, datum_size, word_size, arg, &in->layout);
  return failed ? Ibis_ERR_BAD_READ_BYTES : Ibis_SUCCESS;
}

// Collective, also for nodes without a record. Without site_data *nbytes keeps its value, which is
// how the count from Ibis_read_field_data survives this call in Ibis_read_field. Both pointers are
// null afterwards, so a second call closes nothing twice.
int Ibis_close_read_field(Ibis_Reader* in, std::uint64_t* nbytes)
{
  if (in->site_data) *nbytes = DML_partition_close_in(std::exchange(in->site_data, nullptr));
  LRL_RecordReader* record = std::exchange(in->record, nullptr);
  return Ibis_share_status(record ? Ibis_close_read_record(record) : int(Ibis_SUCCESS));
}

int Ibis_read_field(Ibis_Reader* in, int globaldata, DML_Put put, int count, std::size_t datum_size, int word_size,
                    void* arg, DML_Checksum* checksum, std::uint64_t* nbytes)
{
  if (const int status = Ibis_open_read_field(in, globaldata, datum_size)) return status;
  *nbytes = Ibis_read_field_data(in, globaldata, put, count, datum_size, word_size, arg, checksum);
  return Ibis_close_read_field(in, nbytes);
}
