// Lattice record files: fields of any site type, written and read by all nodes of a run together.
//
// A file is a LIME container. It starts with a message about the file (its private XML, the site list unless it is a
// single file, the user's XML); one message a field follows (private XML, user's XML, for gauge fields the ILDG format
// and logical file name, the data, the checksum). The data are big-endian, in the order of the file's site list.
#pragma once

#include "DML.h"
#include "Ibis_info.h"
#include "Ibis_status.h"
#include "Ibis_string.h"

#include <cstddef>
#include <cstdint>

struct Ibis_Layout
{
  int (*node_number)(const int coords[]);
  int (*node_index)(const int coords[]);
  void (*get_coords)(int coords[], int node, int index);
  int (*num_sites)(int node);
  const int* latsize;
  int latdim; // 0 for a reader that takes the lattice size from the file
  std::size_t volume;
  std::size_t sites_on_node;
  int this_node;
  int number_of_nodes;
};

struct Ibis_Iflag
{
  int serpar;
  int volfmt; // -1: found out from the file
};

struct Ibis_Oflag
{
  int serpar;
  int mode; // 2 appends to the file
  int ildgstyle;
  Ibis_String* ildgLFN; // the logical file name, or null
};
using Ibis_WriteFlags = Ibis_Oflag;

struct Ibis_Writer;
struct Ibis_Reader;

// --- Whole files and records. Collective: all nodes get the same status, and null when a file cannot be opened ---

Ibis_Writer* Ibis_open_write(const Ibis_String* xml_file, const char* filename, int volfmt, const Ibis_Layout* layout,
                             const Ibis_Oflag* oflag);
int Ibis_write(Ibis_Writer* out, Ibis_RecordInfo* info, const Ibis_String* xml_record, DML_Get get,
               std::size_t datum_size, int word_size, void* arg);
int Ibis_close_write(Ibis_Writer* out);

Ibis_Reader* Ibis_open_read(Ibis_String* xml_file, const char* filename, const Ibis_Layout* layout,
                            const Ibis_Iflag* iflag);
int Ibis_read_record_info(Ibis_Reader* in, Ibis_RecordInfo* info, Ibis_String* xml_record);
int Ibis_read_record_data(Ibis_Reader* in, DML_Put put, std::size_t datum_size, int word_size, void* arg);
int Ibis_close_read(Ibis_Reader* in);

// --- Queries and settings ---

const char* Ibis_get_reader_filename(const Ibis_Reader* in); // as it was opened, without a volume's number
int Ibis_get_reader_latdim(const Ibis_Reader* in);
const int* Ibis_get_reader_latsize(const Ibis_Reader* in);
std::uint32_t Ibis_get_reader_last_checksuma(const Ibis_Reader* in);
std::uint32_t Ibis_get_reader_last_checksumb(const Ibis_Reader* in);
std::uint32_t Ibis_get_writer_last_checksuma(const Ibis_Writer* out);
std::uint32_t Ibis_get_writer_last_checksumb(const Ibis_Writer* out);
const char* Ibis_get_ILDG_LFN(const Ibis_Reader* in);
int Ibis_get_ildgstyle(const Ibis_Reader* in);
int Ibis_get_read_volfmt(const Ibis_Reader* in);
int Ibis_get_read_format(const Ibis_Reader* in); // 1: a Plover file, 2: another one that holds an ILDG configuration
void Ibis_set_record_info(Ibis_Reader* in, const Ibis_RecordInfo* info);
void Ibis_suppress_global_broadcast(Ibis_Reader* in);
void Ibis_reset_writer_ILDG_flags(Ibis_Writer* out, const Ibis_Oflag* oflag);

// --- The steps of writing ---

Ibis_Writer* Ibis_generic_open_write(const char* filename, int volfmt, const Ibis_Layout* layout,
                                     const Ibis_Oflag* oflag, int (*io_node)(int), int (*master_io_node)());
int Ibis_write_file_header(Ibis_Writer* out, const Ibis_String* xml_file);
int Ibis_generic_write(Ibis_Writer* out, Ibis_RecordInfo* info, const Ibis_String* xml_record, DML_Get get,
                       std::size_t datum_size, int word_size, void* arg);
int Ibis_write_record_info(Ibis_Writer* out, Ibis_RecordInfo* info, const Ibis_String* xml_record,
                           std::size_t datum_size);
int Ibis_write_record_data(Ibis_Writer* out, const Ibis_RecordInfo* info, DML_Get get, std::size_t datum_size,
                           int word_size, void* arg);
int Ibis_write_checksum(Ibis_Writer* out, const Ibis_RecordInfo* info);

// Writes the data record of a field in one call. Adds only this node's sites to the checksum: DML_checksum_combine then
// joins the checksums of all nodes.
int Ibis_write_field(Ibis_Writer* out, int globaldata, DML_Get get, int count, std::size_t datum_size, int word_size,
                     void* arg, DML_Checksum* checksum, std::uint64_t* nbytes);

// Opens the data record of a field. Ibis_write_field_data then writes the data, and Ibis_close_write_field ends it.
int Ibis_open_write_field(Ibis_Writer* out, int globaldata, std::size_t datum_size);
std::uint64_t Ibis_write_field_data(Ibis_Writer* out, int globaldata, DML_Get get, int count, std::size_t datum_size,
                                    int word_size, void* arg, DML_Checksum* checksum);

// Opens the data record of a field that Ibis_seek_write_field_datum then writes site by site.
int Ibis_init_write_field(Ibis_Writer* out, std::size_t datum_size, DML_Checksum* checksum);
int Ibis_seek_write_field_datum(Ibis_Writer* out, DML_SiteRank rank, DML_Get get, int count, std::size_t datum_size,
                                int word_size, void* arg);
int Ibis_close_write_field(Ibis_Writer* out, std::uint64_t* nbytes);

// --- The steps of reading ---

int Ibis_read_checksum(Ibis_Reader* in);
int Ibis_read_field(Ibis_Reader* in, int globaldata, DML_Put put, int count, std::size_t datum_size, int word_size,
                    void* arg, DML_Checksum* checksum, std::uint64_t* nbytes);
int Ibis_open_read_field(Ibis_Reader* in, int globaldata, std::size_t datum_size);
std::uint64_t Ibis_read_field_data(Ibis_Reader* in, int globaldata, DML_Put put, int count, std::size_t datum_size,
                                   int word_size, void* arg, DML_Checksum* checksum);
int Ibis_init_read_field(Ibis_Reader* in, std::size_t datum_size, DML_Checksum* checksum);
int Ibis_seek_read_field_datum(Ibis_Reader* in, DML_SiteRank rank, DML_Put put, int count, std::size_t datum_size,
                               int word_size, void* arg);
int Ibis_close_read_field(Ibis_Reader* in, std::uint64_t* nbytes);

// --- Records that hold a text or a site list. Not collective ---

char* Ibis_filename_edit(const char* filename, int volfmt, int node); // to be freed with free()

int Ibis_write_string(Ibis_Writer* out, int MB, int ME, const Ibis_String* string, const char* type);
LRL_RecordReader* Ibis_read_record_type(Ibis_Reader* in, const char** type, std::uint64_t* size, int* status);
LRL_RecordReader* Ibis_open_read_target_record(Ibis_Reader* in, const char* const types[], int count, const char** type,
                                               std::uint64_t* size, int* status);
int Ibis_read_string_data(Ibis_Reader* in, LRL_RecordReader* record, Ibis_String* string, std::uint64_t size);
int Ibis_read_string(Ibis_Reader* in, Ibis_String* string, const char** type);
int Ibis_close_read_record(LRL_RecordReader* record);

DML_SiteList* Ibis_create_sitelist(const DML_Layout* layout, int volfmt, int serpar);
int Ibis_write_sitelist(Ibis_Writer* out, int MB, int ME, const char* type);
int Ibis_read_sitelist(Ibis_Reader* in, const char** type);
