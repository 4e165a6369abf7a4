/*
 * Opens a lattice file on all nodes together and closes it again. The master opens the file first,
 * takes the lattice and the volume format from its first records and shares them; then the other
 * I/O nodes open their volumes. Ibis_open_read() reads the private description, the site list and
 * the user's XML in that order, which is the order of the records, so no step can be moved. The
 * broadcasts and sums need every node, so an error on one node is shared before any of them gives
 * up. The Ibis_Reader carries the state from step to step.
 */
#include "DML_route.h"
#include "Ibis_files.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <utility>

// Returns null both when no name could be made and when the file does not open. The name is freed
// here, after its last use.
static LRL_FileReader* openVolume(const char* filename, int volfmt, int node)
{
  char* name = Ibis_filename_edit(filename, volfmt, node);
  LRL_FileReader* file = name ? LRL_open_read_file(name) : nullptr;
  std::free(name);
  return file;
}

// The file by its own name, or else the master's part of a volume.
static int openMasterFile(Ibis_Reader* in, const char* filename)
{
  const int node = in->layout.this_node;
  // A volfmt of -1 leaves the format open. Even when a single file is asked for, the master's
  // volume is tried next if the plain name does not open.
  if (in->volfmt == -1 || in->volfmt == Ibis_SINGLEFILE) {
    if (Ibis_verbosity() > 3) std::printf("Ibis_open_read(%d): Calling LRL_open_read_file %s\n", node, filename);
    in->file = LRL_open_read_file(filename);
    if (in->file) {
      in->volfmt = Ibis_SINGLEFILE;
      return Ibis_SUCCESS;
    }
    std::printf("Ibis_open_read(%d): Can't open %s in singlefile format.  Will try partfile or multifle.\n", node,
                filename);
  }
  in->file = openVolume(filename, Ibis_PARTFILE, node);
  if (!in->file) {
    std::printf("Ibis_open_read(%d): Can't open %s\n", node, filename);
    return Ibis_ERR_OPEN_READ;
  }
  // A first guess, which the description in the file replaces in openMaster().
  if (in->volfmt == -1) in->volfmt = Ibis_PARTFILE;
  return Ibis_SUCCESS;
}

// Any LIME file is read from its first ILDG format record on, which says what the private file XML would.
static int readAlienFileInfo(Ibis_Reader* in, LRL_RecordReader* record, const char* type, std::uint64_t size,
                             Ibis_FileInfo* info)
{
  const char* name = "Ibis_read_private_file_info";
  const int node = in->layout.this_node;
  if (Ibis_verbosity() > 2)
    std::printf("%s(%d): Non-Plover file.  Attempting to read as an alien ILDG lattice file\n", name, node);

  int status = Ibis_SUCCESS;
  const char* const wanted[] = {"ildg-format"};
  // If the first record is already the ILDG format record, it is open and can be read as it is.
  // Otherwise it has to be closed before the search can go on to the next ones.
  if (std::string_view(type) != wanted[0]) {
    status = Ibis_close_read_record(record);
    if (status != Ibis_SUCCESS) {
      std::printf("%s(%d): error %d closing alien record\n", name, node, status);
      return status;
    }
    // Also replaces type and size, which described the first record until now; the size is needed
    // to read the XML below.
    record = Ibis_open_read_target_record(in, wanted, 1, &type, &size, &status);
    if (!record) {
      std::printf("%s(%d): error %d finding ILDG format record\n", name, node, status);
      return status;
    }
  }

  Ibis_String xml;
  Ibis_ILDGFormatInfo ildg;
  status = Ibis_read_string_data(in, record, &xml, size);
  if (status == Ibis_SUCCESS && Ibis_decode_ILDG_format_info(&ildg, &xml) != 0) status = Ibis_BAD_XML;
  if (status != Ibis_SUCCESS) {
    std::printf("%s(%d): error %d reading ILDG format record\n", name, node, status);
    return status;
  }
  // Format 2 makes the later steps skip the site list and the user's XML, which such a file is not
  // expected to have.
  in->format = 2;
  in->ildgstyle = true;
  in->ildg_precision = ildg.precision.value;
  const int dims[] = {ildg.lx.value, ildg.ly.value, ildg.lz.value, ildg.lt.value};
  Ibis_insert_spacetime_dims(info, 4, dims);
  // An ILDG record does not name a volume format, so the one that opened the file goes into the
  // info. openMaster() can then take it from there as for any other file.
  return Ibis_insert_volfmt(info, in->volfmt);
}

static int Ibis_read_private_file_info(Ibis_Reader* in, Ibis_FileInfo* info)
{
  const char* type = nullptr;
  const int node = in->layout.this_node;
  std::uint64_t size = 0;
  int status = Ibis_SUCCESS;
  LRL_RecordReader* record = Ibis_read_record_type(in, &type, &size, &status);
  if (!record) {
    std::printf("%s(%d): error %d finding private file XML\n", __func__, node, status);
    return status;
  }
  // The type of the first record decides how the file is read. The record is still open at this
  // point, and readAlienFileInfo() takes it over.
  if (std::string_view(type) != "plover-private-file-xml") return readAlienFileInfo(in, record, type, size, info);

  Ibis_String xml;
  status = Ibis_read_string_data(in, record, &xml, size);
  if (status != Ibis_SUCCESS) std::printf("%s(%d): error %d reading private file XML\n", __func__, node, status);
  Ibis_decode_file_info(info, &xml); // says what is missing; the comparison with the layout decides
  return status;
}

// The lattice of the file becomes the reader's.
static int Ibis_set_latdim(DML_Layout& layout, const Ibis_FileInfo& info)
{
  const int *dims = info.dims.value, n = info.dims.n;
  // The test for 0 comes first, so that the smallest size is looked for in a list that has one.
  // Sizes such as 4 4 0 8 are refused, and so is a list whose length is not spacetime.
  if (n == 0 || n != info.spacetime.value || *std::min_element(dims, dims + n) < 1) return Ibis_ERR_FILE_INFO;
  layout.latdim = n;
  layout.latsize.assign(dims, dims + n);
  return Ibis_SUCCESS;
}

// The lattice of the file has to be the caller's.
static int Ibis_check_file_info(const DML_Layout& layout, const Ibis_FileInfo& info)
{
  const std::unique_ptr<Ibis_FileInfo> expected(Ibis_create_file_info(layout.latdim, layout.latsize.data(), 0));
  const int status =
      expected ? Ibis_compare_file_info(&info, expected.get(), __func__, layout.this_node) : int(Ibis_ERR_ALLOC);
  if (status != Ibis_SUCCESS)
    std::printf("Ibis_open_read(%d): Error %d checking file info\n", layout.this_node, status);
  return status;
}

// All that the master does before the others know how the file is made.
static int openMaster(Ibis_Reader* in, const char* filename)
{
  // Starts with everything undefined and is filled by whichever way the description is read. It
  // lives just here; what the other steps need moves into the reader.
  Ibis_FileInfo info;
  int status = openMasterFile(in, filename);
  if (status == Ibis_SUCCESS) status = Ibis_read_private_file_info(in, &info);
  if (status != Ibis_SUCCESS)
    Ibis_name_volume(in);
  else
    status = in->layout.discover_dims_mode ? Ibis_set_latdim(in->layout, info) : Ibis_check_file_info(in->layout, info);
  if (status != Ibis_SUCCESS) return status;
  // What the file says about itself wins over the caller's wish and over the guess made on
  // opening.
  in->volfmt = Ibis_get_volfmt(&info);
  if (Ibis_verbosity() > 3) std::printf("Ibis_open_read(%d): set volfmt to %d\n", in->layout.this_node, in->volfmt);
  return Ibis_SUCCESS;
}

static void Ibis_broadcast_file_reader_info(Ibis_Reader* in)
{
  DML_Layout& layout = in->layout;
  struct
  {
    // Plain numbers of fixed size, so that a single broadcast of bytes carries them all.
    int volfmt, format, ildgstyle, latdim, latsize[8];
  } shared = {in->volfmt, in->format, in->ildgstyle, layout.latdim, {}};
  // The sizes travel only when they come from the file. Otherwise each node already has them from
  // its caller.
  if (in->isMaster() && layout.discover_dims_mode) std::copy_n(layout.latsize.begin(), layout.latdim, shared.latsize);
  DML_broadcast_bytes(&shared, sizeof shared, layout.this_node, layout.master_io_node);
  in->volfmt = shared.volfmt;
  in->format = shared.format;
  in->ildgstyle = shared.ildgstyle;
  // A lattice given by the caller stays as it is, although latdim was sent along.
  if (!layout.discover_dims_mode) return;
  layout.latdim = shared.latdim;
  layout.latsize.assign(shared.latsize, shared.latsize + shared.latdim);
}

static int Ibis_open_read_nonmaster(Ibis_Reader* in, const char* filename)
{
  const int node = in->layout.this_node;
  // Also keeps the index into mode[] below within its three names.
  if (in->volfmt < Ibis_SINGLEFILE || in->volfmt > Ibis_PARTFILE) {
    std::printf("Ibis_open_read(%d): bad volfmt parameter %d\n", node, in->volfmt);
    return Ibis_ERR_FILE_INFO;
  }
  // Parallel reading is kept for a single file. The mode has to be settled before DML_my_ionode()
  // and Ibis_create_sitelist() use it.
  if (in->volfmt != Ibis_SINGLEFILE && in->serpar == Ibis_PARALLEL) {
    in->serpar = Ibis_SERIAL;
    if (Ibis_verbosity() > 2)
      std::printf("Ibis_open_read(%d): changed mode from Ibis_PARALLEL to Ibis_SERIAL \n", node);
  }
  // The master has its file open already. Of the other nodes, just those that are their own I/O
  // node open one.
  if (!in->isMaster() && DML_my_ionode(in->volfmt, in->serpar, &in->layout) == node) {
    in->file = openVolume(filename, in->volfmt, node);
    if (!in->file) {
      std::printf(in->volfmt == Ibis_SINGLEFILE ? "Ibis_open_read(%d): Can't open %s\n"
                                                : "Ibis_open_read(%d): Can't open %s for reading\n",
                  node, filename);
      return Ibis_ERR_OPEN_READ;
    }
  }
  if (Ibis_verbosity() > 1 && in->isMaster()) {
    static const char* const mode[] = {"singlefile", "multifile", "partfile"};
    std::printf("Ibis_open_read(%d): Opened %s for reading in %s mode\n", node, filename, mode[in->volfmt]);
  }
  return Ibis_SUCCESS;
}

static int Ibis_read_check_sitelist(Ibis_Reader* in)
{
  const int node = in->layout.this_node;
  // Needs the final volfmt and serpar, so it comes after Ibis_open_read_nonmaster().
  in->sites.reset(Ibis_create_sitelist(&in->layout, in->volfmt, in->serpar));
  if (!in->sites) {
    std::printf("%s(%d): error creating sitelist\n", __func__, node);
    return Ibis_ERR_BAD_SITELIST;
  }
  const char* type;
  // In format 1 the site list is a record of its own ahead of the user's XML and has to be read
  // even if nobody asks for it. Other formats go on without reading a record.
  const int status = in->format == 1 ? Ibis_read_sitelist(in, &type) : 0;
  if (status == 0) return Ibis_SUCCESS;
  std::printf("%s(%d): Error %d reading site list\n", __func__, node, status);
  return Ibis_ERR_BAD_SITELIST;
}

static int Ibis_read_user_file_xml(Ibis_Reader* in, Ibis_String* xml_file)
{
  // Gives the caller a well-formed document for a file that has no XML of the user.
  if (in->format == 2) {
    Ibis_string_set(xml_file, "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<NonPloverFile/>\n");
    return Ibis_SUCCESS;
  }
  const char* type;
  const int status = Ibis_read_string(in, xml_file, &type);
  if (status == Ibis_SUCCESS) return Ibis_SUCCESS;
  std::printf("%s(%d): error %d reading user file XML\n", __func__, in->layout.this_node, status);
  return Ibis_ERR_FILE_XML;
}

static std::unique_ptr<Ibis_Reader> Ibis_create_reader(const char* filename, const Ibis_Layout* layout,
                                                       const Ibis_Iflag* iflag)
{
  auto in = std::make_unique<Ibis_Reader>();
  in->filename = filename;
  in->layout = Ibis_copy_layout(layout, DML_io_node, DML_master_io_node());
  // A latdim of 0 from the caller asks for the lattice of the file. This has to follow the copy,
  // which replaces the whole layout.
  in->layout.discover_dims_mode = layout->latdim == 0;
  if (iflag) {
    in->serpar = iflag->serpar;
    in->volfmt = iflag->volfmt;
  }
  // Comes after the flags and so overrides them: a single node looks for the plain file first,
  // whatever was asked for.
  if (layout->number_of_nodes == 1) in->volfmt = Ibis_SINGLEFILE;
  return in;
}

// All nodes have to call this together. On failure they all get null, and the unique_ptr frees the
// reader; on success each node gets its own.
Ibis_Reader* Ibis_open_read(Ibis_String* xml_file, const char* filename, const Ibis_Layout* layout,
                            const Ibis_Iflag* iflag)
{
  auto in = Ibis_create_reader(filename, layout, iflag);
  const bool master = in->isMaster();

  // Only the master can fail here; the others bring Ibis_SUCCESS and learn from the shared status
  // whether to go on.
  int status = Ibis_share_status(master ? openMaster(in.get(), filename) : int(Ibis_SUCCESS));
  if (status != Ibis_SUCCESS) return nullptr;
  Ibis_broadcast_file_reader_info(in.get());
  status = Ibis_open_read_nonmaster(in.get(), filename);
  // A node that failed skips its remaining steps but does not return, because the sum and the
  // shared status below need it.
  if (status == Ibis_SUCCESS) status = Ibis_read_check_sitelist(in.get());
  if (status == Ibis_SUCCESS && master) status = Ibis_read_user_file_xml(in.get(), xml_file);
  int failures = status != Ibis_SUCCESS;
  // Turns each node's 0 or 1 into the number of nodes that failed: with 4 nodes, a sum of 1 points
  // to a single volume, while 4 does not.
  DML_sum_int(&failures);
  // Volumes of another grid of nodes fail on every node, though none is damaged.
  if (status != Ibis_SUCCESS && failures < in->layout.number_of_nodes) Ibis_name_volume(in.get());
  if (Ibis_share_status(status) != Ibis_SUCCESS) return nullptr;
  // Until now only the master has the user's XML; this gives it to the other nodes.
  Ibis_broadcast_string(xml_file, &in->layout);
  // From here on the reader belongs to the caller, who hands it back to Ibis_close_read().
  return in.release();
}

int Ibis_close_read(Ibis_Reader* in)
{
  if (!in) return Ibis_SUCCESS;
  // Deletes the reader on return, after the result has been worked out. The pointer must not be
  // used again, nor anything that the getters returned from it.
  const std::unique_ptr<Ibis_Reader> closing(in);
  // Sets the file to null before the reader is destroyed, so that it is not closed a second time.
  return LRL_close_read_file(std::exchange(in->file, nullptr)) == LRL_SUCCESS ? Ibis_SUCCESS : Ibis_ERR_CLOSE;
}

const char* Ibis_get_reader_filename(const Ibis_Reader* in) { return in->filename.c_str(); }
int Ibis_get_reader_latdim(const Ibis_Reader* in) { return in->layout.latdim; }
// Points into the reader and is valid until it is closed. The number of entries is
// Ibis_get_reader_latdim().
const int* Ibis_get_reader_latsize(const Ibis_Reader* in) { return in->layout.latsize.data(); }
std::uint32_t Ibis_get_reader_last_checksuma(const Ibis_Reader* in) { return in->last_checksum.suma; }
std::uint32_t Ibis_get_reader_last_checksumb(const Ibis_Reader* in) { return in->last_checksum.sumb; }
const char* Ibis_get_ILDG_LFN(const Ibis_Reader* in) { return Ibis_string_ptr(&in->ildgLFN); }
int Ibis_get_ildgstyle(const Ibis_Reader* in) { return in->ildgstyle; }
// After opening, this is the format found in the file, which may differ from the one in the flags.
int Ibis_get_read_volfmt(const Ibis_Reader* in) { return in->volfmt; }
int Ibis_get_read_format(const Ibis_Reader* in) { return in->format; }
// Copies the info, so the caller's may be changed or destroyed afterwards.
void Ibis_set_record_info(Ibis_Reader* in, const Ibis_RecordInfo* info) { in->info = *info; }
void Ibis_suppress_global_broadcast(Ibis_Reader* in) { in->layout.broadcast_globaldata = false; }
